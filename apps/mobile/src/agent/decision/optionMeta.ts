/** Price and stock under the option of a decision card, for the eyes of whoever looks at it. */

import type { DecisionDisplayMeta } from '@corvane/shared/ai'
import {
  displayReadPrice,
  EMPTY_READ_PACK,
  formatPricedText,
  type ReadPackDisplayContext,
} from '@corvane/shared/catalog'
import { formatPriceRange } from '@corvane/shared/money'
import {
  formatSensitiveInventory,
  formatSensitiveValue,
  HIDDEN_AMOUNT,
} from '@corvane/shared/records'

/**
 * The purchase price right matters just for prices labelled 进价.
 */
export interface MetaVisibility {
  readonly canViewPurchasePrice: boolean
  readonly canViewInventory: boolean
}

/**
 * Null means there is nothing to tell. A value that exists but may not be seen still gives a line,
 * with a mask in it.
 */
export interface OptionMetaLines {
  readonly priceLine: string | null
  readonly inventoryLine: string | null
}

export function buildOptionMetaLines(
  displayMeta: DecisionDisplayMeta | undefined,
  visibility: MetaVisibility,
  readPack: ReadPackDisplayContext = EMPTY_READ_PACK,
): OptionMetaLines {
  if (!displayMeta) return { priceLine: null, inventoryLine: null }
  const { inventory } = displayMeta
  // Zero is a stock worth showing; undefined, NaN and infinities are not.
  const hasStock = inventory !== undefined && Number.isFinite(inventory)
  return {
    priceLine: describePrice(displayMeta, visibility, readPack),
    inventoryLine: hasStock
      ? `库存 ${formatSensitiveInventory(inventory, visibility.canViewInventory)}`
      : null,
  }
}

/**
 * A range, or the label of one, takes precedence over a single price.
 */
function describePrice(
  { priceLabel = '价格', price, priceRange, priceRangeLabel }: DecisionDisplayMeta,
  { canViewPurchasePrice }: MetaVisibility,
  readPack: ReadPackDisplayContext,
): string | null {
  // The right hangs on the label's exact text: any other label, the default 价格 included, is open
  // to everyone.
  const allowed = priceLabel !== '进价' || canViewPurchasePrice
  if (priceRange || priceRangeLabel) {
    // Stands before both range texts, so that a ready-made priceRangeLabel is masked as well.
    if (!allowed) return `${priceLabel} ${HIDDEN_AMOUNT}`
    if (!priceRange) return `${priceLabel} ${priceRangeLabel}`
    const { min, max } = priceRange
    // Both ends are converted before they are joined: at ten to a pack, 100 and 120 become
    // 1000-1200.
    const range = formatPriceRange(displayReadPrice(min, readPack), displayReadPrice(max, readPack))
    return `${priceLabel} ${formatPricedText(range, readPack)}`
  }
  // A price of 0 passes and is shown.
  if (price === undefined || !Number.isFinite(price)) return null
  const value = displayReadPrice(price, readPack)
  const shown = formatSensitiveValue({ kind: 'currency', allowed, value })
  return `${priceLabel} ${formatPricedText(shown, readPack)}`
}
