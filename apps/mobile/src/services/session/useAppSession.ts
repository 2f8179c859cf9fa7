import { useMemo } from 'react'
import { needsFirstPassword, useAuthStore } from './authState'
import { sessionActions } from './session'

/** Who is signed in, in which business and shop, and what can be done about it. Changes only with the session. */
export function useAppSession() {
  const { user, isBootstrapping, runningActions } = useAuthStore()
  const isLoading = runningActions > 0
  return useMemo(
    () => ({
      ...sessionActions,
      user,
      isAuthenticated: user !== undefined,
      isBootstrapping,
      isLoading,
      needsPasswordSetup: needsFirstPassword(user),
      /** Empty while nobody is signed in, like the texts below. */
      tenantId: user?.tenantId ?? '',
      shopId: user?.shopId ?? '',
      userId: user?.id ?? '',
      username: user?.username ?? '',
    }),
    [user, isBootstrapping, isLoading],
  )
}
