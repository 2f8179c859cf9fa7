/*
 * Gathers what document cards need from several hooks: two permissions, the names of shops, and
 * the amounts still open with customers and suppliers. The result is memoized, so it stays the
 * same object until one of these inputs changes.
 */
import { useMemo } from 'react'
import { useOpenAmounts } from '../../screenData/lists/useOpenAmounts'
import { usePermission } from '../../services/rights/rights'
import { useAppSession } from '../../services/session/useAppSession'
import { useShops } from '../../services/shops/useShops'
import type { CardContext } from './cardContent'

/** What the user may see on the cards of these documents, and what they need beside what is stored of each. */
export function useCardContext(documents: Parameters<typeof useOpenAmounts>[1]): CardContext {
  const { tenantId } = useAppSession()
  const { shops } = useShops(tenantId)
  const canViewPurchasePrices = usePermission('sensitive.price.purchase')
  const canViewStock = usePermission('sensitive.inventory.view')
  const { openAmounts: toReceive } = useOpenAmounts('customer', documents)
  const { openAmounts: toPay } = useOpenAmounts('supplier', documents)
  return useMemo(() => {
    const names = new Map(shops.map(({ id, name }) => [id, name]))
    // A shop that isn't in the list is shown by its id.
    const getShopName = (shopId: string) => names.get(shopId) ?? shopId
    // Amounts that are still undefined count as none; for a key in both maps the supplier's
    // amount, spread last, would win.
    const openAmounts = new Map([...(toReceive ?? []), ...(toPay ?? [])])
    return { canViewPurchasePrices, canViewStock, getShopName, openAmounts }
  }, [shops, canViewPurchasePrices, canViewStock, toReceive, toPay])
}
