import { useEffect } from 'react'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import { useDatabase } from '../../../database/DatabaseProvider'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { payAsUsual } from './usualPayment'

/** How the last customer paid, or one who left without the goods, is none of the next one's. */
export function useUsualPayment(): void {
  const database = useDatabase()
  const { tenantId, shopId } = useSessionShop()
  const isEmpty = useCartStore(
    ({ carts, isRestoring }) => !isRestoring && carts.sales.ids.length === 0,
  )
  useEffect(() => {
    if (isEmpty) void payAsUsual(database, { tenantId, shopId })
  }, [isEmpty, database, tenantId, shopId])
}
