/** Makes the draft of a new product from what a line or the row of a purchase slip says of it. */

import {
  allCells,
  createMatrixSkuState,
  isMatrixSkuState,
  type MarkupSetting,
  readPackDisplayRatio,
  resolveActivePrice,
  resolveLineUnitPrice,
} from '@corvane/shared/catalog'
import { isExplicitFiniteUnitPrice, type StoredPrice, unitPriceValue } from '@corvane/shared/money'
import type { CartItem } from '../line'
import { packFieldsFromCartItem } from './cartLine'
import {
  applyPricingToDraft,
  createEmptyPurchaseProductDraft,
  type PurchaseProductDraft,
} from './draft'
import { logPurchaseDraftStage, snapshotDraftPriceDebug } from './flowLog'
import { formSkusToMatrixPricing } from './matrixPricing'
import { resolvePurchaseSuggestedRetailPrice } from './suggestedRetail'

/**
 * Goods can be seeded before they are a line of the cart, so neither `id` nor `scene` may be
 * needed here.
 */
type NewGoods = Omit<CartItem, 'id' | 'scene'>
/**
 * Null means that no retail price can be given.
 */
type SuggestRetail = (cost: StoredPrice, explicitRetail?: StoredPrice) => number | null

/**
 * The pack fields must be in the draft before its display ratio is read, because the suggested
 * retail prices depend on that ratio. Quantities are rounded here, 2.7 to 3, and negative ones
 * become 0.
 */
export function seedPurchaseNewProductDraftFromCartItem(
  line: NewGoods,
  config: MarkupSetting,
): PurchaseProductDraft {
  const { productBusinessId, productCode, supplierId, draftProductMeta, quantity } = line
  const draft: PurchaseProductDraft = {
    ...createEmptyPurchaseProductDraft({ productBusinessId, productCode, supplierId }),
    ...packFieldsFromCartItem(line),
    meta: draftProductMeta ?? {},
    lineQuantity: Math.max(0, Math.round(quantity)),
  }
  const suggest = seededRetail(config, readPackDisplayRatio(draft))
  // Everything but "single" is seeded as multi, also a line that names no mode.
  return line.specMode === 'single'
    ? seedSingle(line, draft, config, suggest)
    : seedMulti(line, draft, config, suggest)
}

function seedSingle(
  line: NewGoods,
  draft: PurchaseProductDraft,
  config: MarkupSetting,
  suggest: SuggestRetail,
): PurchaseProductDraft {
  // The draft writes a missing price as null, not undefined.
  const cost = unitPriceValue(resolveLineUnitPrice(line)) ?? null
  const seeded = {
    ...draft,
    spuCostPrice: cost,
    spuRetailPrice: suggest(cost),
    isExpanded: line.isExpanded ?? false,
  }
  logSeed('seed single draft from cart/OCR', seeded, config, { unitPrice: cost })
  return seeded
}

/** A cell keeps its own price, also none, where that differs from the price of the whole line. */
function seedMulti(
  line: NewGoods,
  draft: PurchaseProductDraft,
  config: MarkupSetting,
  suggest: SuggestRetail,
): PurchaseProductDraft {
  // Without a matrix the draft starts with an empty one. There are no rows then, and the style
  // cost can only come from the line.
  const matrix = isMatrixSkuState(line.skuState)
    ? line.skuState
    : createMatrixSkuState({ policy: 'required' })
  const rows = allCells(matrix).map((cell) => {
    const costPrice = resolveActivePrice(cell)
    // The cost is the cell's active price. Its own retail price wins over the one suggested for
    // that cost.
    return {
      ...cell,
      sku: line.productCode,
      costPrice,
      retailPrice: suggest(costPrice, cell.archiveRetailPrice),
      inventory: cell.quantity,
    }
  })
  const unitPrice = unitPriceValue(resolveLineUnitPrice(line))
  const costs = rows.map((row) => row.costPrice).filter((cost) => cost !== null)
  // The line's price comes first, even when it is 0. Without one the cheapest cell sets the style:
  // costs of 12 and 15 give 12. The length is checked because `Math.min` of nothing is Infinity.
  const costPrice = unitPrice ?? (costs.length > 0 ? Math.min(...costs) : null)
  const retailPrice = suggest(costPrice)
  const pricing = formSkusToMatrixPricing(rows, matrix, { costPrice, retailPrice })
  // The mode is written after the pricing so that nothing in the spread can undo it.
  const seeded = {
    ...applyPricingToDraft(draft, pricing),
    specMode: 'multi' as const,
    isExpanded: line.isExpanded ?? true,
  }
  logSeed('seed multi draft from cart/OCR', seeded, config, {
    unitPrice,
    seededUniformCost: costPrice,
    seededUniformRetail: retailPrice,
    rowSeeds: rows.map((row) => ({
      colorName: row.colorName,
      sizeName: row.sizeName,
      costPrice: row.costPrice,
      retailPrice: row.retailPrice,
    })),
  })
  return seeded
}

/**
 * Binds markup and pack ratio once for the style and all its cells. The order of the checks
 * matters: an explicit retail price is kept even where the cost is missing or 0, and only then
 * does a cost without a positive amount give null.
 */
function seededRetail(config: MarkupSetting, displayRatio: number | undefined): SuggestRetail {
  return (cost, explicitRetail) => {
    if (isExplicitFiniteUnitPrice(explicitRetail)) return explicitRetail
    if (!isExplicitFiniteUnitPrice(cost) || cost <= 0) return null
    return resolvePurchaseSuggestedRetailPrice(cost, config, displayRatio)
  }
}

function logSeed(
  message: string,
  draft: PurchaseProductDraft,
  { markupRatePercent, tailDigit }: MarkupSetting,
  data: Readonly<Record<string, unknown>>,
): void {
  // `draft` stands after the spread, so no entry in `data` can replace the snapshot.
  logPurchaseDraftStage('CART_SEED', message, {
    productCode: draft.productCode,
    markupRatePercent,
    tailDigit,
    ...data,
    draft: snapshotDraftPriceDebug(draft),
  })
}
