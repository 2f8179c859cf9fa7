import {
  hasAllPermissions,
  hasAnyPermission,
  matchesPermission,
  type Permission,
} from '@corvane/shared/records'
import { createContext, type ReactNode, useContext, useMemo } from 'react'

/** What the user may do. The application fills it in; the gallery pretends. */
export interface Rights {
  /** Keys of the user's role in the current shop; "*" grants all. */
  readonly permissions: readonly string[]
  readonly isSuperAdmin: boolean
}

export interface PermissionCheck extends Rights {
  readonly checkPermission: (key: Permission) => boolean
  readonly checkAnyPermission: (keys: readonly Permission[]) => boolean
  readonly checkAllPermissions: (keys: readonly Permission[]) => boolean
}

const RightsContext = createContext<Rights>({ permissions: [], isSuperAdmin: false })

export function RightsProvider({
  permissions,
  isSuperAdmin,
  children,
}: Rights & { readonly children: ReactNode }) {
  const rights = useMemo(() => ({ permissions, isSuperAdmin }), [permissions, isSuperAdmin])
  return <RightsContext value={rights}>{children}</RightsContext>
}

export function usePermissionCheck(): PermissionCheck {
  const { permissions, isSuperAdmin } = useContext(RightsContext)
  return useMemo(
    () => ({
      permissions,
      isSuperAdmin,
      checkPermission: (key) => matchesPermission(permissions, key),
      checkAnyPermission: (keys) => hasAnyPermission(permissions, keys),
      checkAllPermissions: (keys) => hasAllPermissions(permissions, keys),
    }),
    [permissions, isSuperAdmin],
  )
}

/** Whether the user holds this key. */
export function usePermission(key: Permission): boolean {
  return usePermissionCheck().checkPermission(key)
}
