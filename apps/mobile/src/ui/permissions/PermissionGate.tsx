import type { Permission } from '@corvane/shared/records'
import type { ReactNode } from 'react'
import { type PermissionCheck, usePermissionCheck } from '../../services/rights/rights'

export interface PermissionKeys {
  readonly permission?: Permission | undefined
  readonly anyPermission?: readonly Permission[] | undefined
  readonly allPermissions?: readonly Permission[] | undefined
}

export interface PermissionGateProps extends PermissionKeys {
  readonly fallback?: ReactNode
  readonly children: ReactNode
}

/** Shows its children to those who may see them. The first of the keys that is given decides; without any it stays shut. */
export function PermissionGate({ fallback = null, children, ...keys }: PermissionGateProps) {
  return isOpen(keys, usePermissionCheck()) ? children : fallback
}

/** Without any key it stays shut. */
export function isOpen(
  { permission, anyPermission = [], allPermissions = [] }: PermissionKeys,
  { checkPermission, checkAnyPermission, checkAllPermissions }: PermissionCheck,
): boolean {
  if (permission !== undefined) return checkPermission(permission)
  if (anyPermission.length > 0) return checkAnyPermission(anyPermission)
  return allPermissions.length > 0 && checkAllPermissions(allPermissions)
}
