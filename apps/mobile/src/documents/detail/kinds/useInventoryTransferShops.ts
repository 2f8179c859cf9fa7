import { useDatabase } from '../../../database/DatabaseProvider'
import { observeTransferShops, type TransferShop } from '../../../queries/transferShops'
import { useObservable } from '../../../queries/useObservable'

const NONE: readonly TransferShop[] = []

/** All shops, closed and deleted ones too: old transfers name them. */
export function useInventoryTransferShops(tenantId: string): readonly TransferShop[] {
  const database = useDatabase()
  const { value } = useObservable(
    () => observeTransferShops(database, tenantId),
    [database, tenantId],
    NONE,
  )
  return value
}
