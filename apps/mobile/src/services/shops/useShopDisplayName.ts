import { resolveShopDisplayName } from '@corvane/shared/ledger'
import { useAppSession } from '../session/useAppSession'
import { useShops } from './useShops'

/** For receipts and documents. Until the first synchronisation only the session knows the user's own shops. */
export function useShopDisplayName(shopId: string): string {
  const { tenantId, user } = useAppSession()
  const { shops } = useShops(tenantId)
  return (
    resolveShopDisplayName(shops, shopId, '') || resolveShopDisplayName(user?.shops ?? [], shopId)
  )
}
