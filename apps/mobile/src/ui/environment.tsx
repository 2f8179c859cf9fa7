import { hasAllPermissions, hasAnyPermission, matchesPermission } from '@corvane/shared/records'
import { createContext, type ReactNode, useContext, useMemo } from 'react'

/** What controls need to know of the session. The application fills it in; the gallery pretends. */
export interface UiEnvironment {
  /** Keys of the user's role in the current shop; "*" grants all. */
  readonly permissions: readonly string[]
  readonly isSuperAdmin: boolean
}

export interface PermissionCheck extends UiEnvironment {
  readonly checkPermission: (key: string) => boolean
  readonly checkAnyPermission: (keys: readonly string[]) => boolean
  readonly checkAllPermissions: (keys: readonly string[]) => boolean
}

const EnvironmentContext = createContext<UiEnvironment>({ permissions: [], isSuperAdmin: false })

export function UiEnvironmentProvider({
  permissions,
  isSuperAdmin,
  children,
}: UiEnvironment & { readonly children: ReactNode }) {
  const environment = useMemo(() => ({ permissions, isSuperAdmin }), [permissions, isSuperAdmin])
  return <EnvironmentContext value={environment}>{children}</EnvironmentContext>
}

export function usePermissionCheck(): PermissionCheck {
  const { permissions, isSuperAdmin } = useContext(EnvironmentContext)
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
