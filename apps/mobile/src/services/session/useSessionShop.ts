import { useAuthStore } from './authState'

/** Where the user works; both are empty while nobody is signed in. */
export function useSessionShop() {
  const tenantId = useAuthStore(({ user }) => user?.tenantId ?? '')
  const shopId = useAuthStore(({ user }) => user?.shopId ?? '')
  return { tenantId, shopId }
}
