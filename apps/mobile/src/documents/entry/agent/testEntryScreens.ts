/** For tests: the entry screens as their agents see them, each under the name that talks have for it. */

import type { ScreenAgentScreenId, ScreenAgentToolName } from '@corvane/shared/ai'
import type { SnapshotBundle } from '../../../agent/snapshot/bundle'
import { buildInventoryCheckSnapshot } from '../../../agent/snapshot/inventoryCheck'
import { buildInventoryTransferSnapshot } from '../../../agent/snapshot/inventoryTransfer'
import {
  buildPurchaseSnapshot,
  type PurchaseScreenAgentContext,
} from '../../../agent/snapshot/purchase'
import { buildPurchaseReturnSnapshot } from '../../../agent/snapshot/purchaseReturn'
import { buildSalesSnapshot } from '../../../agent/snapshot/sales'
import { buildSalesReturnExchangeSnapshot } from '../../../agent/snapshot/salesReturnExchange'
import type { CartScene } from '../../../cart/scenes'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import { createExchangeAgentPorts } from '../exchange/agentPorts'
import { IN_FULL } from '../frame/formFields'
import {
  createInventoryCheckAgentPorts,
  createInventoryTransferAgentPorts,
} from '../inventory/agentPorts'
import { createPurchaseAgentPorts } from '../purchase/agentPorts'
import { purchaseCheckout } from '../purchase/checkout'
import { createPurchaseReturnAgentPorts } from '../purchaseReturn/agentPorts'
import { createSalesAgentPorts } from '../sales/agentPorts'
import type { ListAgentScreen } from './listPorts'

export type TalkScreen =
  'sale' | 'purchase' | 'purchaseReturn' | 'exchange' | 'stocktake' | 'transfer'

export interface ScreenOfTalk {
  readonly screenId: ScreenAgentScreenId
  readonly scenes: readonly CartScene[]
  readonly getSnapshot: (screen: ListAgentScreen) => SnapshotBundle
  readonly toolName: ScreenAgentToolName
  readonly priceField?: string
}

const nothing = () => {}

export const SCREENS: Readonly<Record<TalkScreen, ScreenOfTalk>> = {
  sale: {
    screenId: 'sales',
    scenes: ['sales'],
    getSnapshot: (screen) =>
      buildSalesSnapshot(
        createSalesAgentPorts({
          ...screen,
          canCreateProduct: true,
          canCreateCustomer: true,
          openNewCustomer: nothing,
          onOpenCustomerPicker: nothing,
          onAddProduct: nothing,
        }),
      ),
    toolName: 'addSalesProduct',
    priceField: 'salePrice',
  },
  purchase: {
    screenId: 'purchase',
    scenes: ['purchase'],
    getSnapshot: (screen) =>
      buildPurchaseSnapshot(
        createPurchaseAgentPorts({
          ...screen,
          screen: describePurchase(),
          canViewCosts: true,
          canQuickAddProduct: true,
          onPhotographSlip: nothing,
          onAddProduct: nothing,
        }),
      ),
    toolName: 'addProduct',
    priceField: 'costPrice',
  },
  purchaseReturn: {
    screenId: 'purchaseReturn',
    scenes: ['purchaseReturn'],
    getSnapshot: (screen) =>
      buildPurchaseReturnSnapshot(
        createPurchaseReturnAgentPorts({ ...screen, onOpenSupplierPicker: nothing }),
      ),
    toolName: 'addExistingProduct',
    priceField: 'unitPrice',
  },
  exchange: {
    screenId: 'salesReturnExchange',
    scenes: ['salesExchangeReturn', 'salesExchangeOut'],
    getSnapshot: (screen) =>
      buildSalesReturnExchangeSnapshot(
        createExchangeAgentPorts({
          ...screen,
          openCustomerPicker: nothing,
          openNewCustomer: nothing,
        }),
      ),
    toolName: 'addExistingProduct',
    priceField: 'unitPrice',
  },
  stocktake: {
    screenId: 'inventoryCheck',
    scenes: ['inventoryCheck'],
    getSnapshot: (screen) => buildInventoryCheckSnapshot(createInventoryCheckAgentPorts(screen)),
    toolName: 'addExistingProduct',
  },
  transfer: {
    screenId: 'inventoryTransfer',
    scenes: ['inventoryTransfer'],
    getSnapshot: (screen) =>
      buildInventoryTransferSnapshot(
        createInventoryTransferAgentPorts({
          ...screen,
          source: { id: screen.shopId, name: '总店' },
          target: undefined,
          shownStock: new Map(),
        }),
      ),
    toolName: 'addExistingProduct',
  },
}

/** As the screen's hook does it, without a screen. */
function describePurchase(): PurchaseScreenAgentContext {
  const { change } = purchaseCheckout
  const { removeItem, setItemSpecMode } = useCartStore.getState()
  return {
    ...purchaseCheckout.read(),
    searchKeyword: '',
    searchResults: [],
    onOpenSupplierPicker: nothing,
    setSearchKeyword: nothing,
    onSelectSearchResult: nothing,
    onOpenProductSelection: nothing,
    onEditDraftItem: nothing,
    removeItem: (itemId) => removeItem('purchase', itemId),
    setItemSpecMode: (itemId, specMode) => setItemSpecMode('purchase', itemId, specMode),
    setDiscount: (discount) => change({ discount }),
    setPaidAmount: (paidAmount) => change({ paidAmount }),
    payInFull: () => change({ paidAmount: IN_FULL }),
    setPaymentMethod: (paymentMethod) => change({ paymentMethod }),
    setRemark: (remark) => change({ remark }),
    setDay: (day) => change({ day }),
  }
}
