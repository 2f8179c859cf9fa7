/*
 * Binds mayTakeOffSale to the open database, the session's tenant and the user's right to see
 * stock quantities.
 */
import { SENSITIVE_INVENTORY_VIEW_PERMISSION } from '@corvane/shared/records'
import { useDatabase } from '../database/DatabaseProvider'
import { usePermission } from '../services/rights/rights'
import { useSessionShop } from '../services/session/useSessionShop'
import { mayTakeOffSale, type OffSaleQuestion } from './changes'

/** Asks before products go off sale of which some are left. */
export function useOffSaleQuestion() {
  const database = useDatabase()
  // No shop is passed on, so stock left in another shop of the tenant raises the question too.
  const { tenantId } = useSessionShop()
  const canViewQuantity = usePermission(SENSITIVE_INVENTORY_VIEW_PERMISSION)
  return (scope: OffSaleQuestion['scope'], productBusinessIds: readonly string[]) =>
    mayTakeOffSale(database, { tenantId, scope, productBusinessIds, canViewQuantity })
}
