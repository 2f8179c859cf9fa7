import { eligibleInventoryTransferShops } from '@corvane/shared/records'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { useInventoryTransferShops } from '../../detail/kinds/useInventoryTransferShops'
import { inventoryTransferForm } from './forms'

/** Goods leave the shop in which the user works. A business with two shops has one place to send them to. */
export function useTransferShops() {
  const { tenantId, shopId: currentShopId } = useSessionShop()
  const { targetShopId } = inventoryTransferForm.useForm()
  const shops = useInventoryTransferShops(tenantId)
  const targets = eligibleInventoryTransferShops(shops, { tenantId, currentShopId }, 'target')
  const [onlyTarget] = targets.length === 1 ? targets : []
  return {
    source: shops.find(({ id }) => id === currentShopId),
    target: targets.find(({ id }) => id === targetShopId) ?? onlyTarget,
    targets,
  }
}
