import { useDatabase } from '../../../database/DatabaseProvider'
import { observeTransferShops, type TransferShop } from '../../../queries/transferShops'
import { useObservable } from '../../../queries/useObservable'

const NONE: readonly TransferShop[] = []

/** The names of all shops, closed and deleted ones too. */
export function useInventoryTransferShops(tenantId: string) {
  const database = useDatabase()
  const { value, loading, error } = useObservable(
    () => observeTransferShops(database, tenantId),
    [database, tenantId],
    NONE,
  )
  return { shops: value, loading, error }
}
