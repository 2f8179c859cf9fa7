import type { Permission } from '@corvane/shared/records'
import { showAlert } from '../../platform/alert'

export interface GuardedAction {
  readonly permission?: Permission | undefined
  /** One of them suffices; counts only without `permission`. */
  readonly anyPermissions?: readonly Permission[] | undefined
  readonly checkPermission: (key: Permission) => boolean
  readonly checkAnyPermission?: ((keys: readonly Permission[]) => boolean) | undefined
  readonly deniedTitle?: string | undefined
  readonly deniedMessage?: string | undefined
  readonly onAllowed: () => unknown
}

/** Runs the action, or tells the user that it is not theirs to do. An action that names no permission is refused. */
export async function guardAction(action: GuardedAction): Promise<boolean> {
  if (isAllowed(action)) {
    await action.onAllowed()
    return true
  }
  const { deniedTitle = '无权限操作', deniedMessage = '您没有执行该操作的权限，请联系管理员。' } =
    action
  void showAlert({ title: deniedTitle, message: deniedMessage })
  return false
}

function isAllowed(action: GuardedAction): boolean {
  const { permission, anyPermissions = [], checkPermission, checkAnyPermission } = action
  if (permission !== undefined) return checkPermission(permission)
  return anyPermissions.length > 0 && checkAnyPermission?.(anyPermissions) === true
}
