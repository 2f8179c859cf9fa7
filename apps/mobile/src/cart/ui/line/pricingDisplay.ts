/** The price and the amount that a line shows, also while they are being typed. */

import {
  allCells,
  type CartLineDealPriceChrome,
  type CartLinePricing,
  calculateSkuStateQuantity,
  createSingleSkuState,
  deriveRowUnitPriceSummary,
  displayUnitPrice,
  isMatrixSkuState,
  resolveCartLineDealPriceChrome,
  resolveCartLineSessionDealSummary,
  resolveLineUnitPrice,
  type SkuState,
  type SpecMode,
  toFieldText,
  toPiecePrice,
} from '@corvane/shared/catalog'
import {
  formatCurrencyCompact,
  lineAmount,
  resolvePriceKindForCartScene,
  safeAdd,
  safeSubtract,
  unitPriceValue,
} from '@corvane/shared/money'
import type { CartItem } from '../../line'
import { displayPackQuantityToBase, resolveCartDisplayRatio } from '../../packs'
import {
  buildCartLineAllocationPriceContext,
  calculateSceneCartLineAmount,
} from '../../pricing/amounts'
import type { CartScene } from '../../scenes'
import { resolveLiveDecimalDraft, resolveLiveIntegerDraft } from '../edit/drafts'
import { isSensitiveCostScene } from '../matrix/policy'

/** Prices are for a piece, and quantities in pieces, unless they say otherwise. */
export interface ShownLine
  extends Pick<
    CartItem,
    'isNewProductDraft' | 'costPrice' | 'retailPrice' | 'isPackPrice' | 'packRatio'
  > {
  readonly priceVisibilityScene?: CartScene | undefined
  readonly enablePriceEdit: boolean
  readonly specMode: SpecMode
  readonly skuState?: SkuState | undefined
  readonly catalogSkus?: CartItem['skus']
  readonly unitPrice: number
  readonly linePricing?: CartLinePricing | undefined
  /** What the catalogue says of goods whose colours and sizes cost differently. */
  readonly archiveTopPriceLabel?: string | null | undefined
}

export interface EditedLine extends ShownLine {
  /** What its cells are about to change of its amount. */
  readonly typedInCells?: number | undefined
  readonly quantity: number
  readonly minQuantity: number
  readonly isExpanded: boolean
  readonly canViewSensitivePrice: boolean
  readonly showRetailPrice: boolean
  /** What stands in the price field. */
  readonly localPrice: string
  readonly localQty: string
  /** What the price editor holds as committed, in the unit that is shown. */
  readonly effectiveUnitPrice: number | undefined
  /** In pieces. */
  readonly effectiveQuantity: number
  readonly usePriceDraftDisplay: boolean
  readonly useQtyDraftDisplay: boolean
  readonly isPriceEditing?: boolean | undefined
  /** Not just looked at. */
  readonly isPriceTyped?: boolean | undefined
}

export interface ProductContentPricing {
  readonly displayedTopPriceText: string
  readonly showIdleDealRange: boolean
  readonly warnMixedDealPrice: boolean
  readonly canEditRowUnitPrice: boolean
  readonly canDisplaySensitivePrice: boolean
  readonly showSuggestedRetailEditor: boolean
  readonly subtotal: number
  readonly subtotalStr: string
  /** What the fields of the line are about to change of its amount. */
  readonly typedChange: number
}

const HIDDEN = '**'

/** What the price field starts from, in the unit that is shown; nothing on a line without a price. */
export function resolveProductContentDisplayUnitPrice({
  quantity,
  unitPrice,
  linePricing,
  skuState,
  specMode,
  displayRatio,
}: Pick<EditedLine, 'quantity' | 'unitPrice' | 'linePricing' | 'skuState' | 'specMode'> & {
  readonly displayRatio: number | null
}): number | undefined {
  // As long as a line has no colours, it keeps the price that it had without them.
  const isUnsplit = allCells(skuState).length === 0
  const price =
    linePricing &&
    unitPriceValue(
      resolveLineUnitPrice({ linePricing, specMode, skuState: isUnsplit ? undefined : skuState }),
    )
  if (linePricing && price === undefined) return undefined
  if (isUnsplit) return displayUnitPrice(price ?? unitPrice, displayRatio)
  if (isMatrixSkuState(skuState)) {
    const { uniformPrice } = resolveCartLineSessionDealSummary(skuState, displayRatio)
    if (uniformPrice !== undefined) return uniformPrice
    if (calculateSkuStateQuantity(skuState) > 0) {
      return deriveRowUnitPriceSummary({ skuState, quantity, displayRatio })
    }
  }
  return displayUnitPrice(unitPrice, displayRatio)
}

/** The line's own price, the one price of its cells, or their range. */
export function resolveProductContentDealPriceChrome(line: ShownLine): CartLineDealPriceChrome {
  const { priceVisibilityScene: scene = 'sales', enablePriceEdit, skuState } = line
  const isMatrix = isMatrixSkuState(skuState)
  return resolveCartLineDealPriceChrome({
    scene,
    enablePriceEdit,
    skuState,
    displayRatio: resolveCartDisplayRatio(line),
    allocationPriceContext: isMatrix
      ? buildCartLineAllocationPriceContext(
          { ...line, skus: line.catalogSkus, linePricing: layersOf(line) },
          resolvePriceKindForCartScene(scene),
        )
      : undefined,
  })
}

export function resolveProductContentPricingDisplay(line: EditedLine): ProductContentPricing {
  const { priceVisibilityScene: scene, specMode, isPriceEditing = false } = line
  const chrome = resolveProductContentDealPriceChrome(line)
  const canDisplaySensitivePrice = !isSensitiveCostScene(scene) || line.canViewSensitivePrice
  const showIdleDealRange = chrome.kind === 'session-range' && !isPriceEditing
  const ownAmount = calculateLiveAmount(line, chrome)
  const idle = {
    ...line,
    usePriceDraftDisplay: false,
    useQtyDraftDisplay: false,
    isPriceTyped: false,
  }
  const isTyped = line.usePriceDraftDisplay || line.useQtyDraftDisplay
  const subtotal = safeAdd(ownAmount, line.typedInCells ?? 0)
  const isSplit = line.isExpanded && specMode === 'multi'
  return {
    displayedTopPriceText: canDisplaySensitivePrice ? topPriceText(line, chrome) : HIDDEN,
    showIdleDealRange,
    warnMixedDealPrice: showIdleDealRange && chrome.warnMixed && canDisplaySensitivePrice,
    canEditRowUnitPrice: chrome.editable && canDisplaySensitivePrice,
    canDisplaySensitivePrice,
    showSuggestedRetailEditor:
      line.showRetailPrice && scene === 'purchase' && line.isNewProductDraft === true && !isSplit,
    subtotal,
    typedChange: isTyped ? safeSubtract(ownAmount, calculateLiveAmount(idle, chrome)) : 0,
    subtotalStr: canDisplaySensitivePrice ? formatCurrencyCompact(subtotal) : HIDDEN,
  }
}

function topPriceText(line: EditedLine, chrome: CartLineDealPriceChrome): string {
  const { localPrice, isPriceEditing, usePriceDraftDisplay } = line
  const isTyped = chrome.kind === 'session-range' ? isPriceEditing : usePriceDraftDisplay
  if (isTyped) return localPrice
  // Before any pieces are entered such a line has no price of its own.
  const catalogueRange = toFieldText(line.archiveTopPriceLabel) ?? ''
  return chrome.displayedTopPriceText ?? (localPrice || catalogueRange)
}

/** A typed price is to be that of all cells. Until then one price can't say what different ones come to. */
function calculateLiveAmount(line: EditedLine, { kind }: CartLineDealPriceChrome): number {
  const { priceVisibilityScene: scene = 'sales', skuState, linePricing, isPriceTyped } = line
  const isOfCells = isMatrixSkuState(skuState)
  if (
    isPriceTyped &&
    isOfCells &&
    resolveLiveDecimalDraft(line.localPrice).kind === 'committable'
  ) {
    return lineAmount(resolveLivePiecePrice(line) ?? 0, resolveLiveQuantity(line))
  }
  const countsDraft = line.usePriceDraftDisplay && kind !== 'session-range'
  const pricing =
    countsDraft && linePricing
      ? { ...linePricing, entered: resolveLivePiecePrice(line) }
      : layersOf(line)
  return calculateSceneCartLineAmount({
    scene,
    specMode: line.specMode,
    quantity: resolveLiveQuantity(line),
    linePricing: pricing,
    skuState: skuState ?? createSingleSkuState(),
    skus: line.catalogSkus,
  })
}

function resolveLivePiecePrice(line: EditedLine): number | undefined {
  const draft = resolveLiveDecimalDraft(line.localPrice)
  const price = draft.kind === 'committable' ? draft.value : line.effectiveUnitPrice
  return price === undefined ? undefined : toPiecePrice(price, resolveCartDisplayRatio(line))
}

function resolveLiveQuantity(line: EditedLine): number {
  if (!line.useQtyDraftDisplay) return line.quantity
  const draft = resolveLiveIntegerDraft(line.localQty, line.minQuantity)
  return draft.kind === 'committable'
    ? displayPackQuantityToBase(draft.value, line.isPackPrice, line.packRatio)
    : line.effectiveQuantity
}

function layersOf({ linePricing, unitPrice }: ShownLine): CartLinePricing {
  return linePricing ?? { entered: unitPrice }
}
