import type { Permission } from '@corvane/shared/records'

export interface PermissionEntry {
  readonly permission?: Permission | undefined
  /** One of them suffices. */
  readonly anyPermissions?: readonly Permission[] | undefined
}

/** The entries of a menu or list that the user may see. */
export function filterByPermission<Entry extends PermissionEntry>(
  entries: readonly Entry[],
  check: (key: Permission) => boolean,
): Entry[] {
  return entries.filter(({ permission, anyPermissions }) => {
    if (permission !== undefined) return check(permission)
    return anyPermissions === undefined || anyPermissions.some(check)
  })
}
