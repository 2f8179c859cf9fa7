/** What the agent may do on a sale: the same as the user's hands, on the same cart. */

import { formatCurrencyCompact } from '@corvane/shared/money'
import type { SalesSnapshotPorts } from '../../../agent/snapshot/sales'
import type { SettlementControls } from '../../../agent/snapshot/settlement'
import { addSpokenProductToCart, type SpokenGoods } from '../../../agent/tools/addToCart'
import type { ToolCommandOutcome } from '../../../agent/tools/outcomes'
import { spokenProductsOf } from '../../../agent/tools/productSearch'
import { refuse } from '../../../agent/tools/results'
import { customerSearchOf } from '../../../agent/tools/salesCustomer'
import type { SalesProductIntent } from '../../../cart/salesDraft/spoken'
import { type AgentShop, configureLinePortsOf } from '../agent/agentShop'
import { readPaid } from '../frame/checkoutForm'
import { IN_FULL, isWalkIn, namedCustomerId } from '../frame/formFields'
import { readAmounts, salesCheckout } from './checkout'
import { addDraftedProduct } from './draftedProduct'

export interface SalesAgentScreen
  extends AgentShop,
    Pick<
      SalesSnapshotPorts,
      | 'canCreateProduct'
      | 'canCreateCustomer'
      | 'openNewCustomer'
      | 'onOpenCustomerPicker'
      | 'onOpenSelection'
      | 'onAddProduct'
    > {}

export function createSalesAgentPorts(screen: SalesAgentScreen): SalesSnapshotPorts {
  const { database, tenantId } = screen
  const { selectedCustomer, remark, day } = salesCheckout.read()
  return {
    ...screen,
    ...spokenProductsOf(database, screen),
    addExistingProduct: (product, intent, execution) =>
      addSpokenProductToCart(product, goodsOf(intent), execution, {
        scene: 'sales',
      }),
    addNewDraft: async (intent, { canCommit }) =>
      canCommit() ? addNewProduct(intent) : { ok: false, error: 'stale_snapshot' },
    searchCustomers: customerSearchOf(database, tenantId),
    selectCustomer: ({ id, name, phone = '' }) =>
      salesCheckout.change({ selectedCustomer: { id, name, phone } }),
    selectWalkInCustomer: () => salesCheckout.change({ selectedCustomer: null }),
    selectedCustomerName: selectedCustomer?.name,
    remark,
    onSetRemark: (text) => salesCheckout.change({ remark: text }),
    day,
    setDay: (chosen) => salesCheckout.change({ day: chosen }),
    settlement: settlementControls(),
    configureLine: {
      ...configureLinePortsOf(screen, () => namedCustomerId(salesCheckout.read().selectedCustomer)),
      scene: 'sales',
    },
  }
}

function settlementControls(): SettlementControls {
  const { change } = salesCheckout
  return {
    ...readPaid(salesCheckout.read()),
    discount: salesCheckout.read().discount,
    paymentMethod: salesCheckout.read().paymentMethod,
    setDiscount: (yuan) => change({ discount: yuan }),
    setPaidAmount(yuan) {
      // Of a stranger it counts once he has a name: he may be about to get one.
      change({ paidAmount: String(yuan) })
      if (!isWalkIn(salesCheckout.read().selectedCustomer)) return undefined
      const { payable } = readAmounts()
      if (yuan < payable) {
        return refuse(`散客须付清 ${formatCurrencyCompact(payable)}，欠款请先选择客户`)
      }
      // Who hands over more gets his change.
      change({ paidAmount: String(payable) })
      return { ok: true, flashLabel: `已付清 ${formatCurrencyCompact(payable)}` }
    },
    payInFull: () => change({ paidAmount: IN_FULL }),
    setPaymentMethod: (paymentMethod) => change({ paymentMethod }),
  }
}

function goodsOf({ salePrice, matrixQuantities, ...goods }: SalesProductIntent): SpokenGoods {
  const cells = matrixQuantities?.map((cell) => ({ ...cell, unitPrice: cell.salePrice }))
  return { ...goods, unitPrice: salePrice, matrixQuantities: cells }
}

function addNewProduct(intent: SalesProductIntent): ToolCommandOutcome {
  try {
    const added = addDraftedProduct(intent)
    if (!added.ok) return added
    const { productCode, index } = added
    return { ok: true, effect: { kind: 'productAdded', productCode, index } }
  } catch (error) {
    // With a code, or in words for the user.
    if (error instanceof Error) return { ok: false, error: error.message }
    throw error
  }
}
