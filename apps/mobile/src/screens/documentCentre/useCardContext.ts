import { useMemo } from 'react'
import { usePermission } from '../../services/rights/rights'
import { useAppSession } from '../../services/session/useAppSession'
import { useShops } from '../../services/shops/useShops'
import type { CardContext } from './cardContent'

/** What the user may see on cards, and the names of the shops between which goods went. */
export function useCardContext(): CardContext {
  const { tenantId } = useAppSession()
  const { shops } = useShops(tenantId)
  const canViewPurchasePrices = usePermission('sensitive.price.purchase')
  const canViewStock = usePermission('sensitive.inventory.view')
  return useMemo(() => {
    const names = new Map(shops.map(({ id, name }) => [id, name]))
    const getShopName = (shopId: string) => names.get(shopId) ?? shopId
    return { canViewPurchasePrices, canViewStock, getShopName }
  }, [shops, canViewPurchasePrices, canViewStock])
}
