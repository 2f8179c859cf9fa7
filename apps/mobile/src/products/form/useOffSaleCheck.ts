import { SENSITIVE_INVENTORY_VIEW_PERMISSION } from '@corvane/shared/records'
import { useDatabase } from '../../database/DatabaseProvider'
import { useSessionShop } from '../../documents/data/useSessionShop'
import { usePermission } from '../../services/rights/rights'
import { mayTakeOffSale } from '../changes'
import type { ProductFormValues } from './schema'
import type { StoredProduct } from './storedProduct'

/** Asks before goods that are left go off sale with the form. */
export function useOffSaleCheck(stored: StoredProduct | undefined) {
  const database = useDatabase()
  const shop = useSessionShop()
  const canViewQuantity = usePermission(SENSITIVE_INVENTORY_VIEW_PERMISSION)
  return async ({ status }: ProductFormValues): Promise<boolean> => {
    const isTaken = stored?.values.status === 'active' && status === 'inactive'
    if (!isTaken) return true
    const productBusinessIds = [stored.productBusinessId]
    const question = { scope: 'single', productBusinessIds, canViewQuantity } as const
    return mayTakeOffSale(database, { ...shop, ...question })
  }
}
