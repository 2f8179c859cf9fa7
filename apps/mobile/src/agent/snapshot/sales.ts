/** What the sales screen shows the agent and lets it do. Selling stays with the user. */

import { RECEIVED_NAMES, SCREEN_TARGETS } from '@corvane/shared/ai'
import { WALK_IN_DISPLAY_NAME } from '@corvane/shared/ledger'
import { getCartSceneItems, useCartStore } from '../../cart/ui/stores/cartStore'
import { type ConfigureLinePorts, registerConfigureLineSpecsTool } from '../tools/configureLine'
import { registerSalesListTools, type SalesToolPorts } from '../tools/sales'
import { productSpecContext } from '../tools/specAxes'
import { createEmptySnapshotBundle, type SnapshotBundle } from './bundle'
import { type DocumentDay, registerDocumentDay } from './documentDay'
import {
  cartLineControls,
  describeHeldGoods,
  describeProductLine,
  registerCartDealLineOperables,
} from './lineOperables'
import { registerStringInputField, registerTapButton } from './operables'
import { registerSettlementOperables, type SettlementControls } from './settlement'
import { completeSnapshot } from './toolRegistry'

export interface SalesSnapshotPorts extends SalesToolPorts, DocumentDay {
  /**
   * Undefined while no customer is chosen; the button then shows the name for walk-in customers.
   */
  readonly selectedCustomerName: string | undefined
  readonly onOpenCustomerPicker: () => void
  readonly onOpenSelection: () => void
  /**
   * Given for every user; canCreateProduct decides whether the button exists.
   */
  readonly onAddProduct: () => void
  readonly configureLine: ConfigureLinePorts
  readonly remark: string
  readonly onSetRemark: (text: string) => void
  readonly settlement: SettlementControls
}

/**
 * The first name becomes the label and the others its aliases: a list of three gives one label and
 * two aliases.
 */
const [paidLabel = '', ...paidAliases] = RECEIVED_NAMES
const SETTLEMENT = { scene: 'sales', prefix: 'settlement', paidLabel, paidAliases } as const

/**
 * Describes the lines first, then registers the controls, and completes the bundle last, when all
 * of them are in it. Prices and settlement are registered for every user here: nothing in this
 * function asks for a right to see them.
 */
export function buildSalesSnapshot(ports: SalesSnapshotPorts): SnapshotBundle {
  const lines = getCartSceneItems('sales')
  const bundle = createEmptySnapshotBundle({
    ...productSpecContext(),
    productLines: lines.map((line) => ({
      ...describeProductLine(line),
      ...describeHeldGoods(line, 'shown'),
    })),
  })
  if (ports.canCreateProduct) {
    registerTapButton(bundle, 'toolbar/addProduct', '新增商品草稿', ports.onAddProduct, {
      aliases: ['加新品', '新建商品'],
    })
  }
  // The store is asked when the button is tapped, so an old snapshot still clears the cart as it
  // is then.
  const clearCart = () => useCartStore.getState().clearScene('sales')
  registerTapButton(bundle, SCREEN_TARGETS.clearCart, '清空销售列表', clearCart, {
    aliases: ['清空', '全部删掉'],
  })
  registerTapButton(bundle, 'header/customer', '选择客户', ports.onOpenCustomerPicker, {
    aliases: ['客户', '换客户'],
    value: ports.selectedCustomerName ?? WALK_IN_DISPLAY_NAME,
  })
  registerTapButton(bundle, 'search/openSelection', '选多款', ports.onOpenSelection)
  registerStringInputField(bundle, SCREEN_TARGETS.remark, '备注', ports.remark, ports.onSetRemark)
  registerDocumentDay(bundle, ports)
  registerSettlementOperables(bundle, SETTLEMENT, ports.settlement)
  // The shared controls are passed whole, so each line can be priced and removed. They have
  // neither editDraft nor setSpecMode, so a new product gets no buttons for its form or its spec
  // mode here.
  registerCartDealLineOperables(bundle, lines, cartLineControls('sales'))
  // Quotes the sales cart only, and does nothing where the port has no quoteCart.
  bundle.handlers.quoteGoods = () => ports.configureLine.quoteCart?.('sales')
  // The tool for the specs of a line is registered apart from the list tools and gets only the
  // configureLine ports, not all of them.
  return completeSnapshot(bundle, 'sales', (registry) => {
    registerSalesListTools(registry, ports)
    registerConfigureLineSpecsTool(registry, ports.configureLine)
  })
}
