/** What keeps the draft of a new product from being bought. */

import { type MatrixPricingSkuRow, matrixPricingToSkuRows } from '@corvane/shared/catalog'
import { isWritableUnitPrice, type StoredPrice } from '@corvane/shared/money'
import type { CartItem } from '../../../cart/line'
import { type PurchaseDraftSource, readPurchaseDraftSource } from './cartLine'
import type { PurchaseProductDraft } from './draft'

/**
 * A draft that passes carries its highest retail price. One that fails carries a code, either from
 * reading the line or from the checks here.
 */
export type PurchaseDraftInspection =
  | { readonly ok: true; readonly maxRetailPrice: number }
  | Extract<PurchaseDraftSource, { readonly ok: false }>
  | {
      readonly ok: false
      readonly code: 'matrix_missing' | 'matrix_empty' | 'retail_required'
      readonly message: string
    }

const RETAIL_REQUIRED = { ok: false, code: 'retail_required', message: '请输入有效零售价' } as const

/**
 * A line that can't be read as a draft gives back the reader's own failure unchanged.
 */
export function inspectPurchaseDraftSubmission(line: CartItem): PurchaseDraftInspection {
  const source = readPurchaseDraftSource(line)
  return source.ok ? inspectDraftRetail(source.draft) : source
}

/** The colours and sizes of a draft as the product form lists them. */
export function draftToFormSkus({
  pricing,
  productCode,
}: PurchaseProductDraft): readonly MatrixPricingSkuRow[] {
  // Without pricing the list is empty, so callers that must tell that from a matrix without rows
  // have to look at the pricing first, as inspectDraftRetail does.
  return pricing ? matrixPricingToSkuRows(pricing, productCode) : []
}

function inspectDraftRetail(draft: PurchaseProductDraft): PurchaseDraftInspection {
  // A draft without a matrix is judged by its one style price, and its pricing isn't looked at.
  if (draft.specMode === 'single') return inspectPrices([draft.spuRetailPrice])
  if (!draft.pricing) {
    return { ok: false, code: 'matrix_missing', message: 'multi draft missing pricing blob' }
  }
  const rows = draftToFormSkus(draft)
  // An empty list has to stop here: every() would accept it, and Math.max() of nothing is
  // -Infinity.
  if (rows.length === 0) {
    return { ok: false, code: 'matrix_empty', message: 'multi draft has no SKU rows' }
  }
  return inspectPrices(rows.map(({ retailPrice }) => retailPrice))
}

/** A price that is missing is created as 0. */
function inspectPrices(stored: readonly StoredPrice[]): PurchaseDraftInspection {
  const prices = stored.map((price) => price ?? 0)
  // One price that can't be written refuses the whole draft. The check sees a missing price as 0,
  // so [99, null] is tested as 99 and 0.
  if (!prices.every(isWritableUnitPrice)) return RETAIL_REQUIRED
  return { ok: true, maxRetailPrice: Math.max(...prices) }
}
