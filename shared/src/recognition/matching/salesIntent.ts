/** Which product a spoken sale names, and which of its details a product of the catalogue may take. */

import type { SpecMode } from '../../catalog/matrix/skuState'
import {
  canonicalizeProductBarcodeIdentityKey,
  canonicalizeProductCodeIdentityKey,
} from '../text/productIdentity'
import {
  decideVoiceProductMatch,
  type VoiceProductCandidate,
  type VoiceProductMatch,
} from './productMatch'

/**
 * Both may be set. Equal values count as one price; different values make the resolver refuse the
 * sale.
 */
export interface SalesIntentPrices {
  /** The price of this order. */
  readonly salePrice?: number | undefined
  /** The retail price for the product's record, when it was said. */
  readonly archiveRetailPrice?: number | undefined
}

export interface SpokenSalesProduct extends SalesIntentPrices {
  readonly productCode?: string | undefined
  readonly productName?: string | undefined
  readonly forceNew?: boolean | undefined
  readonly specMode?: SpecMode | undefined
  readonly quantity?: number | undefined
  readonly matrixQuantities?: readonly SalesIntentPrices[] | undefined
  readonly catalogCostPrice?: number | undefined
  readonly pricingPlan?: readonly unknown[] | undefined
  readonly openingStock?: number | undefined
  readonly matrixOpeningStocks?: readonly unknown[] | undefined
}

/**
 * On success the type lacks the two fields that the resolver takes out: the mode stays that of the
 * product, and an archive price lives on only as salePrice.
 */
export type ExistingProductIntent<Intent> =
  | { readonly ok: true; readonly intent: Omit<Intent, 'specMode' | 'archiveRetailPrice'> }
  | { readonly ok: false; readonly error: ExistingProductIntentError }

export type ExistingProductIntentError =
  'catalog_fields_require_new_product' | 'matrix_required:existing_single_product_mode_locked'

/**
 * The name counts only when the code is undefined. A blank code is still a code, so it gives an
 * empty text even when a name was said.
 */
export function salesProductIntentIdentity(intent: SpokenSalesProduct): string {
  return (intent.productCode ?? intent.productName ?? '').trim()
}

/**
 * Uses the same identity text as salesProductIntentIdentity gives, so a caller that shows that
 * text shows what was matched.
 */
export function decideSalesProductMatch<Candidate extends VoiceProductCandidate>(
  intent: SpokenSalesProduct,
  candidates: readonly Candidate[],
): VoiceProductMatch<Candidate> {
  return decideVoiceProductMatch('sales', salesProductIntentIdentity(intent), candidates, {
    forceNew: intent.forceNew,
  })
}

export function findUniqueExactSalesProductMatch<
  Product extends { readonly productCode: string; readonly barcode?: string | null | undefined },
>(keyword: string, products: readonly Product[]): Product | undefined {
  const code = canonicalizeProductCodeIdentityKey(keyword)
  // Without this, a blank keyword would equal any product whose code also comes down to an empty
  // key.
  if (code === '') return undefined
  // The test for an empty key below keeps a keyword that yields no barcode from equalling a
  // product that yields none either.
  const spokenBarcode = canonicalizeProductBarcodeIdentityKey(keyword)
  // Two hits are enough to know that the keyword isn't unique. A product that fits by both code
  // and barcode is still one hit.
  const [match, another] = products.filter(
    ({ productCode, barcode }) =>
      canonicalizeProductCodeIdentityKey(productCode) === code ||
      (spokenBarcode !== '' && canonicalizeProductBarcodeIdentityKey(barcode) === spokenBarcode),
  )
  return another ? undefined : match
}

/** A sale never changes the record of a product that exists; what was said for it is refused, not lost. */
export function resolveExistingSalesProductIntent<Intent extends SpokenSalesProduct>(
  intent: Intent,
  productSpecMode: SpecMode,
): ExistingProductIntent<Intent> {
  // Comes before the test of the mode, so an intent that breaks both rules gets this error.
  if (describesNewProduct(intent)) return { ok: false, error: 'catalog_fields_require_new_product' }
  // A different mode matters only when it is all that was said. On a 'single' product, 'multi'
  // with quantity 3 passes and becomes { quantity: 3 }.
  if (intent.specMode && intent.specMode !== productSpecMode && !sellsSomething(intent)) {
    return { ok: false, error: 'matrix_required:existing_single_product_mode_locked' }
  }
  // Takes the two fields out by name so that all else that was said carries over as it is.
  const { specMode, archiveRetailPrice, ...sale } = intent
  // Stays undefined when no cells were said, and the key is then left out of the result. An empty
  // list stays an empty list.
  const cells = intent.matrixQuantities?.map((cell) => {
    const { archiveRetailPrice, ...order } = cell
    return { ...order, ...dealPrice(cell) }
  })
  return {
    ok: true,
    intent: { ...sale, ...dealPrice(intent), ...(cells && { matrixQuantities: cells }) },
  }
}

/**
 * Zero counts as said for cost and opening stock, while an empty list counts as nothing. One cell
 * with two different prices is enough to refuse the whole intent.
 */
function describesNewProduct(intent: SpokenSalesProduct): boolean {
  return (
    intent.catalogCostPrice !== undefined ||
    intent.openingStock !== undefined ||
    isFilled(intent.pricingPlan) ||
    isFilled(intent.matrixOpeningStocks) ||
    [intent, ...(intent.matrixQuantities ?? [])].some(hasOwnArchivePrice)
  )
}

/**
 * Quantity 0 counts as well, as only undefined means that nothing was said.
 */
function sellsSomething(intent: SpokenSalesProduct): boolean {
  return (
    intent.quantity !== undefined ||
    isFilled(intent.matrixQuantities) ||
    intent.salePrice !== undefined ||
    intent.archiveRetailPrice !== undefined
  )
}

function isFilled(list: readonly unknown[] | undefined): boolean {
  return list !== undefined && list.length > 0
}

/**
 * 80 and 99 give true, 99 and 99 give false. As such intents are refused first, two prices that
 * reach dealPrice are equal, and it doesn't matter which it prefers.
 */
function hasOwnArchivePrice({ salePrice, archiveRetailPrice }: SalesIntentPrices): boolean {
  return (
    salePrice !== undefined && archiveRetailPrice !== undefined && salePrice !== archiveRetailPrice
  )
}

/** A price said once is the price of this order, whichever of the two it was taken for. */
function dealPrice({ salePrice, archiveRetailPrice }: SalesIntentPrices): SalesIntentPrices {
  // A price of 0 is kept, since ?? passes over only null and undefined.
  const price = salePrice ?? archiveRetailPrice
  return price === undefined ? {} : { salePrice: price }
}
