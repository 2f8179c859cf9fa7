/** The prices of a product as its summary card shows them. */

import { displayReadPrice, displayReadPriceSummary, type PackFields } from '@corvane/shared/catalog'
import {
  formatCurrencyCompact,
  formatSkuPriceRangeLabel,
  type PriceSummary,
} from '@corvane/shared/money'

/** Per pack where the product is priced so. The unit isn't in the text. */
export function buildSummaryPriceDisplay(
  summary: PriceSummary | undefined,
  fallbackPrice: number,
  pack: PackFields,
): string {
  const shown = summary && displayReadPriceSummary(summary, pack)
  const label = shown && formatSkuPriceRangeLabel(shown)
  return label || formatCurrencyCompact(displayReadPrice(fallbackPrice, pack))
}

/** A range takes two lines of a narrow column. */
export function splitSummaryPriceRange(
  text: string,
): { readonly top: string; readonly bottom: string } | undefined {
  const [, lowest, highest] = /^¥(.+)-(.+)$/.exec(text) ?? []
  return lowest && highest ? { top: `¥${lowest}-`, bottom: highest } : undefined
}
