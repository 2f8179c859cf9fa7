import { eligibleInventoryTransferShops } from '@corvane/shared/records'
import { useDatabase } from '../../../database/DatabaseProvider'
import { observeTransferShops, type TransferShop } from '../../../queries/transferShops'
import { useObservable } from '../../../queries/useObservable'
import { useSessionShop } from '../../data/useSessionShop'
import { inventoryTransferForm } from './forms'

/** Goods leave the shop in which the user works. A business with two shops has one place to send them to. */
export function useTransferShops() {
  const database = useDatabase()
  const { tenantId, shopId: currentShopId } = useSessionShop()
  const { targetShopId } = inventoryTransferForm.useForm()
  const { value: shops } = useObservable(
    () => observeTransferShops(database, tenantId),
    [database, tenantId],
    NO_SHOPS,
  )
  const targets = eligibleInventoryTransferShops(shops, { tenantId, currentShopId }, 'target')
  const [onlyTarget] = targets.length === 1 ? targets : []
  return {
    source: shops.find(({ id }) => id === currentShopId),
    target: targets.find(({ id }) => id === targetShopId) ?? onlyTarget,
    targets,
  }
}

const NO_SHOPS: readonly TransferShop[] = []
