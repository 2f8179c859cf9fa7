/*
 * Creates, edits or deletes a role. The outer component finds the role for the route and mounts
 * the form once it is there, so the form can copy name, description and rights into its own state
 * at the start. Changes stay in that state until saving sends all three together. Saving and
 * deleting share one ending, which leaves the page on success and keeps it on failure.
 */
import {
  ALL_PERMISSIONS,
  holdsEveryPermission,
  isPermission,
  needsPurchasePrice,
  type Permission,
  PURCHASE_PRICE_VIEW_PERMISSION,
  ROLE_LIMITS,
  type SystemRole,
} from '@corvane/shared/records'
import { useState } from 'react'
import { attempt } from '../../services/errors/attempt'
import { usePermission } from '../../services/rights/rights'
import { systemApiClient } from '../../services/settings/systemApi'
import { askIfSure } from '../../ui/alerts/askIfSure'
import { EmptyState } from '../../ui/business/EmptyState'
import { DetailFooter } from '../../ui/detail/DetailFooter'
import { LoadFailedView } from '../../ui/LoadFailedView'
import { LoadingView } from '../../ui/LoadingView'
import { KeyboardSafeFormScreen } from '../../ui/layout/KeyboardSafeFormScreen'
import { useMainNavigation, useRouteParams } from '../../ui/navigation/useMainNavigation'
import { useUnsavedChanges } from '../../ui/navigation/useUnsavedChanges'
import { FormField } from './FormField'
import { PermissionGroupCard } from './PermissionGroupCard'
import { PlainDangerButton } from './PlainDangerButton'
import { addPermissions, PERMISSION_GROUPS, removePermissions } from './rolePermissions'
import { SettingsCard } from './SettingsCard'
import { formPageStyle } from './settingsRowStyles'
import { useBusinessRoles } from './useBusinessRecords'
import { useOnlineOnly } from './useOnlineOnly'

export function RoleEditScreen() {
  const roleId = useRouteParams('RoleEdit')?.roleId
  const roles = useBusinessRoles()
  // No id means a new role: the form opens empty without waiting for the list.
  if (!roleId) return <RoleForm />
  // Tested before the data, so a failed load offers a retry and not an endless spinner.
  if (roles.isError) return <LoadFailedView needsNetwork onRetry={() => void roles.refetch()} />
  if (!roles.data) return <LoadingView />
  // The list is loaded at this point, so an id that isn't in it belongs to a role that no longer
  // exists.
  const role = roles.data.find(({ id }) => id === roleId)
  return role ? <RoleForm role={role} /> : <EmptyState icon="Security" title="该角色已删除" />
}

/**
 * Without a role it creates one. System roles are shown with their fields locked and without the
 * save and delete buttons.
 */
function RoleForm({ role }: { readonly role?: SystemRole }) {
  const navigation = useMainNavigation()
  const mayDelete = usePermission('settings.role.delete')
  const { whenOnline } = useOnlineOnly()
  // Read from the role on the first render only, so a later reload of the list doesn't overwrite
  // what is being typed.
  const [name, setName] = useState(role?.name ?? '')
  const [description, setDescription] = useState(role?.description ?? '')
  const [held, setHeld] = useState(() => keysOf(role))
  const [isSaving, setSaving] = useState(false)
  const isReadOnly = role?.isSystem ?? false
  // The keys are sorted on both sides because their order changes with adding and removing: taking
  // a from a, b and adding it again may give b, a, which is no change. The spread copies the list
  // first, since sort works in place and would reorder the state itself.
  const release = useUnsavedChanges(
    name !== (role?.name ?? '') ||
      description !== (role?.description ?? '') ||
      [...held].sort().join() !== [...keysOf(role)].sort().join(),
  )

  // Shared by saving and deleting. The title names the failure if the work doesn't succeed.
  const finish = async (title: string, work: () => Promise<unknown>) => {
    setSaving(true)
    const isDone = await attempt(title, work)
    setSaving(false)
    // After a failure the form stays with everything in it, ready for another try.
    if (!isDone) return
    // Comes before goBack, as the form still differs from the role and leaving would count as
    // losing changes.
    release()
    navigation.goBack()
  }
  // Adding needs no question, but taking away the view of purchase prices can pull other rights
  // along, so removal goes through here.
  const remove = async (keys: readonly Permission[]) => {
    // True if the price view is among the keys to go and some held right depends on it. Without
    // such a right there is nothing more to lose and no question is asked.
    const takesBuying =
      keys.includes(PURCHASE_PRICE_VIEW_PERMISSION) && held.some(needsPurchasePrice)
    if (takesBuying && !(await mayTakeBuying())) return
    // Works on the newest state and not on held, which may be out of date by the time the question
    // is answered.
    setHeld((before) => removePermissions(before, keys))
  }
  // The question comes before finish, so isSaving stays false until the user has agreed.
  const erase = async ({ id, name: title }: SystemRole) => {
    const isSure = await askIfSure({ title: `删除角色「${title}」？`, answer: '删除' })
    if (isSure) {
      await finish('删除失败', () => systemApiClient.deleteRole(id))
    }
  }
  return (
    <KeyboardSafeFormScreen
      contentContainerStyle={formPageStyle}
      footer={
        !isReadOnly && (
          <DetailFooter
            primaryAction={{
              label: '保存',
              loading: isSaving,
              disabled: name.trim() === '',
              // The role's id decides between the two kinds of save: it is undefined for a new
              // role. The rights are copied because held is a readonly list.
              onPress: () =>
                whenOnline(() =>
                  finish('保存失败', () =>
                    systemApiClient.saveRole(
                      { name, description, permissions: [...held] },
                      role?.id,
                    ),
                  ),
                ),
            }}
          />
        )
      }
    >
      <SettingsCard>
        <FormField
          label="角色名称"
          maxLength={ROLE_LIMITS.name}
          editable={!isReadOnly}
          value={name}
          onChangeText={setName}
        />
        <FormField
          label="说明"
          maxLength={ROLE_LIMITS.description}
          editable={!isReadOnly}
          value={description}
          onChangeText={setDescription}
        />
      </SettingsCard>
      {PERMISSION_GROUPS.map((group) => (
        <PermissionGroupCard
          key={group.path}
          group={group}
          held={held}
          isReadOnly={isReadOnly}
          onAdd={(keys) => setHeld((before) => addPermissions(before, keys))}
          onRemove={(keys) => void remove(keys)}
        />
      ))}
      {role && !isReadOnly && mayDelete && (
        <PlainDangerButton
          label="删除角色"
          disabled={isSaving}
          onPress={() => whenOnline(() => erase(role))}
        />
      )}
    </KeyboardSafeFormScreen>
  )
}

/**
 * Also the baseline for the test for unsaved changes, so start and comparison go through the same
 * conversion.
 */
function keysOf(role: SystemRole | undefined): readonly Permission[] {
  if (!role) return []
  // A role with every permission is spelled out as the full list, so that the cards find each key
  // with a plain includes. For other roles, values that isPermission doesn't accept are dropped;
  // they don't count as a change, but the next save goes without them.
  return holdsEveryPermission(role.permissions)
    ? ALL_PERMISSIONS
    : role.permissions.filter(isPermission)
}

/**
 * True lets the removal go ahead with the dependent rights; false keeps everything as it was, the
 * price view included.
 */
async function mayTakeBuying(): Promise<boolean> {
  return askIfSure({
    title: '同时取消进货权限？',
    message: '看不到进货价的员工不能查看、新增或作废进货单。',
    answer: '一起取消',
    refusal: '保留',
  })
}
