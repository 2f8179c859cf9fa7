/*
 * Lists the roles of the business and leads to the screen that edits them. The header action opens
 * that screen without an id, which makes a new role, while a row passes its own id. Rights decide
 * separately whether roles can be added and whether a row can be pressed.
 */
import { usePermission } from '../../services/rights/rights'
import { useHeaderAction } from '../../ui/header/useHeaderAction'
import { LoadFailedView } from '../../ui/LoadFailedView'
import { LoadingView } from '../../ui/LoadingView'
import { useIsReachable } from '../../ui/navigation/reachableRoutes'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { SettingsCard } from './SettingsCard'
import { SettingsLinkRow } from './SettingsLinkRow'
import { SettingsPage } from './SettingsPage'
import { useBusinessRoles } from './useBusinessRecords'
import { useOnlineOnly } from './useOnlineOnly'

export function RoleListScreen() {
  const navigation = useMainNavigation()
  const isReachable = useIsReachable()
  const mayCreate = usePermission('settings.role.create')
  const { whenOnline } = useOnlineOnly()
  const roles = useBusinessRoles()
  // Stands above the early returns because hooks must run on each render. Without the right to
  // create, the label is undefined.
  useHeaderAction(mayCreate ? '添加' : undefined, () =>
    whenOnline(() => navigation.navigate('RoleEdit')),
  )
  if (roles.isError) return <LoadFailedView needsNetwork onRetry={() => void roles.refetch()} />
  if (!roles.data) return <LoadingView />
  // An empty description is turned into undefined, so the row treats it as not given. A row whose
  // role can't be opened gets no onPress and is there to be read.
  return (
    <SettingsPage>
      <SettingsCard>
        {roles.data.map(({ id: roleId, name, description, isSystem }) => (
          <SettingsLinkRow
            key={roleId}
            label={name}
            icon="Security"
            description={description || undefined}
            value={isSystem ? '系统' : undefined}
            onPress={
              isReachable(['RoleEdit', { roleId }])
                ? () => navigation.navigate('RoleEdit', { roleId })
                : undefined
            }
          />
        ))}
      </SettingsCard>
    </SettingsPage>
  )
}
