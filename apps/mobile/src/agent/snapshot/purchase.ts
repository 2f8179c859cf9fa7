/** What the purchase screen shows the agent and lets it do. Buying stays with the user. */

import { SCREEN_TARGETS } from '@corvane/shared/ai'
import type { SpecMode } from '@corvane/shared/catalog'
import type { PaymentMethod } from '@corvane/shared/ledger'
import { getCartSceneItems, useCartStore } from '../../cart/ui/stores/cartStore'
import type { PickedSupplier } from '../../services/selectorResults'
import { type PurchaseToolPorts, registerPurchaseListTools } from '../tools/purchase'
import { productSpecContext } from '../tools/specAxes'
import { createEmptySnapshotBundle, type HandlerAnswer, type SnapshotBundle } from './bundle'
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

/** What the assistant sees of the purchase screen, and what it may do there in the user's place. */
export interface PurchaseScreenAgentContext extends DocumentDay {
  readonly selectedSupplier: PickedSupplier | null
  readonly onOpenSupplierPicker: () => void
  readonly searchKeyword: string
  readonly setSearchKeyword: (text: string) => void
  readonly searchResults: readonly FoundOperable[]
  readonly onSelectSearchResult: (productBusinessId: string) => void
  readonly onOpenProductSelection: () => void
  /**
   * Gets the same id that the line's controls use as lineRef.
   */
  readonly removeItem: (itemId: string) => void
  /** Opens a new product; a line of a stored one stays as it is. */
  readonly onEditDraftItem: (itemId: string) => void
  /**
   * Offered for new products only, and called with the mode that the line doesn't have yet.
   */
  readonly setItemSpecMode: (itemId: string, specMode: SpecMode) => void
  readonly discount: number
  readonly setDiscount: (discount: number) => void
  /** As typed. */
  readonly paidAmount: string
  readonly setPaidAmount: (text: string) => void
  readonly payInFull: () => void
  readonly paymentMethod: PaymentMethod
  readonly setPaymentMethod: (method: PaymentMethod) => void
  readonly remark: string
  readonly setRemark: (remark: string) => void
}

/**
 * The label serves twice: after a prefix as the button's label, and by itself as its alias.
 */
export interface FoundOperable {
  readonly productBusinessId: string
  readonly label: string
}

export interface PurchaseSnapshotPorts extends PurchaseToolPorts {
  readonly screen: PurchaseScreenAgentContext
  /**
   * These are spread over the screen's own fields, so this paidAmount is the one that the
   * settlement controls get, not the typed text.
   */
  readonly paid: Pick<SettlementControls, 'paidAmount' | 'paidOf' | 'isPaidInFull'>
  /** Fails, and spares the goods of the same sentence, where the name isn't that of one supplier. */
  readonly chooseSupplier: (name: string) => Promise<HandlerAnswer>
  readonly onPhotographSlip: () => void
  /** Missing for users who may not create products. */
  readonly onAddProduct: (() => void) | undefined
}

/**
 * The lines and the screen's values are read once, at the start, so the bundle shows one moment
 * and has to be built anew after a change. Completing it comes last, since that step takes the
 * bundle with all its controls. Without canViewCosts three things drop out together: the prices in
 * the described lines, the settlement controls and the price field of each line. Leaving one of
 * them in would give the costs away.
 */
export function buildPurchaseSnapshot(ports: PurchaseSnapshotPorts): SnapshotBundle {
  const { screen, canViewCosts, onAddProduct } = ports
  // The descriptions and the controls below use this same array, so both have the same lines in
  // the same order.
  const lines = getCartSceneItems('purchase')
  const bundle = createEmptySnapshotBundle({
    ...productSpecContext(),
    productLines: lines.map((line) => ({
      ...describeProductLine(line),
      ...describeHeldGoods(line, canViewCosts ? 'shown' : 'hidden'),
    })),
  })
  registerTapButton(bundle, 'toolbar/ocr', '拍进货单', ports.onPhotographSlip, {
    aliases: ['拍照识别', '识别单据'],
  })
  // Without the port there is no button at all, rather than a disabled one.
  if (onAddProduct) {
    registerTapButton(bundle, 'toolbar/addProduct', '加新品', onAddProduct, {
      aliases: ['新建商品'],
    })
  }
  // Asks the store at the moment of the tap, not while the snapshot is built.
  const clearCart = () => useCartStore.getState().clearScene('purchase')
  registerTapButton(bundle, SCREEN_TARGETS.clearCart, '清空进货列表', clearCart, {
    aliases: ['清空', '全部删掉'],
  })
  // Without a supplier the value is undefined and the button has no value key, whereas the name
  // field below then shows null.
  registerTapButton(bundle, SCREEN_TARGETS.supplier, '选择供应商', screen.onOpenSupplierPicker, {
    aliases: ['供应商', '换供应商'],
    value: screen.selectedSupplier?.name,
  })
  // The button above only opens the picker; this field takes a spoken name and chooses by it. Its
  // promise is handed back as the answer, so a name that fails can be reported.
  registerStringInputField(
    bundle,
    SCREEN_TARGETS.supplierName,
    '供应商名称',
    screen.selectedSupplier?.name,
    ports.chooseSupplier,
  )
  registerSearch(bundle, screen)
  registerStringInputField(bundle, SCREEN_TARGETS.remark, '备注', screen.remark, screen.setRemark)
  registerDocumentDay(bundle, screen)
  // What was paid would tell what the goods cost.
  if (canViewCosts) {
    // As const keeps the scene and the prefix literal types instead of plain strings.
    const words = {
      scene: 'purchase',
      prefix: 'document',
      paidLabel: '实付',
      paidAliases: ['付款', '付了', '付', '先付', '定金', '订金', '押金'],
    } as const
    // The order of the spreads matters: what stands later wins. The paid fields replace those of
    // the screen, and the setter below replaces the screen's own, which takes text.
    registerSettlementOperables(bundle, words, {
      ...screen,
      ...ports.paid,
      // The amount is turned into the text that the screen's field holds: 350 becomes "350".
      setPaidAmount: (yuan) => screen.setPaidAmount(String(yuan)),
    })
  }
  // Quantities and prices go through the shared controls, which write to the cart and then show
  // the line that was spoken of. Removing goes through the screen's own removeItem instead of the
  // shared one.
  const controls = cartLineControls('purchase')
  registerCartDealLineOperables(bundle, lines, {
    setQuantity: controls.setQuantity,
    setPrice: canViewCosts ? controls.setPrice : undefined,
    remove: screen.removeItem,
    editDraft: screen.onEditDraftItem,
    setSpecMode: screen.setItemSpecMode,
  })
  // A price quote is optional: where the port has no quoteCart, the handler does nothing.
  bundle.handlers.quoteGoods = () => ports.configureLine.quoteCart?.('purchase')
  return completeSnapshot(bundle, 'purchase', (registry) =>
    registerPurchaseListTools(registry, ports),
  )
}

function registerSearch(bundle: SnapshotBundle, screen: PurchaseScreenAgentContext): void {
  const { searchKeyword, setSearchKeyword, searchResults, onSelectSearchResult } = screen
  registerStringInputField(bundle, 'search/keyword', '搜索商品', searchKeyword, setSearchKeyword, {
    aliases: ['搜索'],
  })
  registerTapButton(bundle, 'search/openSelection', '选多款', screen.onOpenProductSelection)
  for (const { productBusinessId: id, label } of searchResults) {
    // Encoding keeps an id within one part of the path: "a/b" becomes "a%2Fb" and adds no level.
    // The handler still gets the plain id.
    const targetRef = `search/results/${encodeURIComponent(id)}`
    registerTapButton(bundle, targetRef, `搜索结果：${label}`, () => onSelectSearchResult(id), {
      aliases: [label],
    })
  }
}
