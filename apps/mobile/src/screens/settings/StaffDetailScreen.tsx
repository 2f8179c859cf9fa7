/*
 * Shows one staff member for editing, with name, shops and roles, an enabled switch and deletion.
 * The outer screen loads the staff list and finds the person by the route's id, and the form is
 * mounted once that person is known. Name and shop roles are collected locally and sent with the
 * save button, while the switch and deletion send their requests at once. People who open their
 * own record can change their name, but not their shops, roles or status.
 */
import { formatPhoneNumber, type SystemStaff, USER_STATUS } from '@corvane/shared/records'
import { useReducer, useState } from 'react'
import { attempt } from '../../services/errors/attempt'
import { usePermission } from '../../services/rights/rights'
import { useAppSession } from '../../services/session/useAppSession'
import { useStaffManagement } from '../../services/shops/useStaffManagement'
import { askIfSure } from '../../ui/alerts/askIfSure'
import { EmptyState } from '../../ui/business/EmptyState'
import { CardField } from '../../ui/detail/CardField'
import { DetailCard } from '../../ui/detail/DetailCard'
import { DetailFooter } from '../../ui/detail/DetailFooter'
import { DetailInfoRow } from '../../ui/detail/DetailInfoRow'
import { LoadFailedView } from '../../ui/LoadFailedView'
import { LoadingView } from '../../ui/LoadingView'
import { KeyboardSafeFormScreen } from '../../ui/layout/KeyboardSafeFormScreen'
import { useMainNavigation, useRouteParams } from '../../ui/navigation/useMainNavigation'
import { useUnsavedChanges } from '../../ui/navigation/useUnsavedChanges'
import { PlainDangerButton } from './PlainDangerButton'
import { SettingsCard } from './SettingsCard'
import { SettingsToggleRow } from './SettingsToggleRow'
import { ShopRoleRows } from './ShopRoleRows'
import { formCardStyle, formPageStyle } from './settingsRowStyles'
import { shopAssignmentsReducer, toShopRolesPayload } from './shopAssignments'
import { useBusinessRoles, useBusinessShops, useBusinessStaff } from './useBusinessRecords'
import { useOnlineOnly } from './useOnlineOnly'

export function StaffDetailScreen() {
  const { staffId } = useRouteParams('StaffDetail')
  const staff = useBusinessStaff()
  // The error is tested before the data, so a failed load shows the retry view even if an earlier
  // list is still at hand.
  if (staff.isError) return <LoadFailedView needsNetwork onRetry={() => void staff.refetch()} />
  if (!staff.data) return <LoadingView />
  const person = staff.data.find(({ id }) => id === staffId)
  // The list has loaded by now, so a missing id means the person is no longer in it, for instance
  // because they were deleted elsewhere while this route was open.
  if (!person) return <EmptyState icon="account" title="该员工已不在店里" />
  return <StaffForm person={person} />
}

function StaffForm({ person }: { readonly person: SystemStaff }) {
  const navigation = useMainNavigation()
  const { userId } = useAppSession()
  const mayDelete = usePermission('settings.staff.delete')
  const { isOffline, whenOnline } = useOnlineOnly()
  const shops = useBusinessShops()
  const roles = useBusinessRoles()
  const { updateStaff, updateShopRoles, deleteStaff, isLoading } = useStaffManagement()
  const [name, setName] = useState(person.name)
  // Any status other than disabled shows as switched on.
  const [isActive, setActive] = useState(person.status !== USER_STATUS.DISABLED)
  // The third argument makes React call readAssignments(person) for the first render alone. A
  // later refetch that brings a new person object therefore does not overwrite the ticks and roles
  // being edited.
  const [work, dispatch] = useReducer(shopAssignmentsReducer, person, readAssignments)
  const isOneself = person.id === userId
  const shopRoles = toShopRolesPayload(work)
  const hasNewName = name.trim() !== person.name
  // Both sides go through the same payload function, so this compares what would be sent with what
  // the person has now. It compares text, so the order of entries counts as well as their content.
  const hasNewWork =
    JSON.stringify(shopRoles) !== JSON.stringify(toShopRolesPayload(readAssignments(person)))
  // The guard is active while the name or the work differs from the person's record. The switch is
  // not part of it, as its change is sent right away.
  const release = useUnsavedChanges(hasNewName || hasNewWork)

  // The guard is released before going back. In the other order, the edits still held in local
  // state would count as unsaved while the screen closes.
  const leave = () => {
    release()
    navigation.goBack()
  }
  // The requests run one after the other, and just for what has changed. If the name fails, the
  // shop roles are not sent; if the roles fail, the new name is already stored, and the screen
  // stays open for another try. With nothing changed, no request is made and the screen closes.
  const save = async () => {
    const isDone = await attempt('保存失败', async () => {
      if (hasNewName) await updateStaff(person.id, { name: name.trim() })
      if (hasNewWork) await updateShopRoles(person.id, shopRoles)
    })
    if (isDone) leave()
  }
  // The switch moves after the server has accepted the change, so a failed request leaves it where
  // it was and needs no undoing.
  const enable = async (wanted: boolean) => {
    const status = wanted ? 'active' : 'disabled'
    const isDone = await attempt('设置失败', () => updateStaff(person.id, { status }))
    if (isDone) setActive(wanted)
  }
  // Nothing is sent until the question is answered with yes. After a successful deletion the
  // screen closes through leave, which also lets go of unsaved edits to a person who is gone.
  const dismiss = async () => {
    const isSure = await askIfSure({
      title: `删除员工「${person.name}」？`,
      message: '该员工不能再登录本店，已经录入的单据保留。',
      answer: '删除',
    })
    if (!isSure) return
    if (await attempt('删除失败', () => deleteStaff(person.id))) leave()
  }
  return (
    <KeyboardSafeFormScreen
      contentContainerStyle={formPageStyle}
      footer={
        <DetailFooter
          primaryAction={{
            label: '保存',
            loading: isLoading,
            onPress: () => whenOnline(save),
          }}
        />
      }
    >
      <DetailCard title="基本信息" style={formCardStyle}>
        <CardField isLast label="姓名" value={name} onChangeText={setName} />
        {person.phone && <DetailInfoRow label="手机号" value={formatPhoneNumber(person.phone)} />}
      </DetailCard>
      <ShopRoleRows
        shops={shops.data ?? person.shops}
        roles={roles.data ?? []}
        state={work}
        dispatch={dispatch}
        isReadOnly={isOneself}
      />
      {!isOneself && (
        <SettingsCard>
          <SettingsToggleRow
            label="启用"
            description="停用后不能登录，单据保留"
            icon="Security"
            value={isActive}
            disabled={isLoading}
            blocked={isOffline}
            onValueChange={(wanted) => whenOnline(() => enable(wanted))}
          />
        </SettingsCard>
      )}
      {!isOneself && mayDelete && (
        <PlainDangerButton
          label="删除员工"
          disabled={isLoading}
          onPress={() => whenOnline(dismiss)}
        />
      )}
    </KeyboardSafeFormScreen>
  )
}

/**
 * Keys the assignments by shop id, the form in which the reducer and the shop rows hold them. It
 * serves both as the starting state and as the baseline for detecting changes, so the two have the
 * same shape.
 */
function readAssignments({ shops }: SystemStaff) {
  return {
    assignments: new Map(
      shops.map(({ id, role, isDefault }) => [id, { roleId: role.id, isDefault }]),
    ),
  }
}
