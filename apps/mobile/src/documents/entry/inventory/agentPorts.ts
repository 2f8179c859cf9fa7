import { SENSITIVE_INVENTORY_VIEW_PERMISSION } from '@corvane/shared/records'
import type { InventoryTransferPorts } from '../../../agent/snapshot/inventoryTransfer'
import type { ListScreenPorts } from '../../../agent/snapshot/lists'
import { readStock } from '../../../cart/stock/skuBatch'
import { readTransferShops } from '../../../queries/transferShops'
import { type ListAgentScreen, listPortsOf } from '../agent/listPorts'
import { inventoryCheckForm, inventoryTransferForm } from './forms'

export function createInventoryCheckAgentPorts(screen: ListAgentScreen): ListScreenPorts {
  return listPortsOf(screen, inventoryCheckForm)
}

export type TransferAgentScreen = ListAgentScreen &
  Pick<InventoryTransferPorts, 'source' | 'target' | 'shownStock'>

export function createInventoryTransferAgentPorts(
  screen: TransferAgentScreen,
): InventoryTransferPorts {
  const { database, tenantId, shopId, checkPermission, source, target, shownStock } = screen
  return {
    ...listPortsOf(screen, inventoryTransferForm),
    tenantId,
    currentShopId: shopId,
    source,
    target,
    shownStock,
    canTransfer: () => checkPermission('goods.inventory_transfer.create'),
    maySeeStock: () => checkPermission(SENSITIVE_INVENTORY_VIEW_PERMISSION),
    listShops: () => readTransferShops(database, tenantId),
    readStock: (lines) => readStock(database, screen, lines),
    selectTarget: (targetShopId) => inventoryTransferForm.change({ targetShopId }),
  }
}
