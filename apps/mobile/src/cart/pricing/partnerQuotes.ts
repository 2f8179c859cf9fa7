/**
 * The chosen partner's last prices as the `history` layer of a line: below what the user typed, above the
 * catalogue. A patch holds nothing but these, so that what was edited meanwhile stays.
 */

import {
  applyCartLinePricingPatch,
  type CartLinePricing,
  deriveProductPriceShape,
  isMatrixSkuState,
  type MatrixSkuState,
  mapCells,
  PIECE_PRICE_SCALE,
  type PriceDefaults,
  type SkuAllocation,
  type SkuPriceInput,
  type SkuState,
  withLayer,
} from '@corvane/shared/catalog'
import {
  firstExplicitCatalogPrice,
  type PriceKind,
  readExplicitPrice,
  type StoredPrice,
  safeAdd,
  safeDivide,
  sumLineAmounts,
} from '@corvane/shared/money'
import { ownValue } from '@corvane/shared/sync'
import { toSkuPriceInput } from '../../queries/products/searchProduct'
import type { CartItem, CartSku } from '../line'
import { buildSkuBusinessIdByAllocationKeyWithFallback } from './skuLookup'

export interface PartnerQuotePatch {
  readonly skuState: SkuState
  /** Null removes the price from the line. */
  readonly linePricing?: { readonly history: number | null } | undefined
}

/** Of one colour and size, and what was paid for each. */
export interface PaidPieces {
  readonly key: string
  readonly unitPrice: number
  readonly quantity: number
}

interface QuotedLine extends PriceDefaults {
  readonly skuState: SkuState
  readonly linePricing?: CartLinePricing | undefined
  readonly defaultSkuBusinessId?: string | undefined
  readonly priceKind?: PriceKind | undefined
  /** Of goods that come back: one size may have been a gift, and another not. */
  readonly arePaid?: boolean | undefined
  readonly skuLatestQuotedPriceByBusinessId: Readonly<Record<string, number | null>>
  readonly newestSkus?: readonly string[] | undefined
  readonly productLatestQuotedPrice?: StoredPrice
  /** What comes back for these goods: its prices go before all that was agreed. */
  readonly exchanged?: readonly PaidPieces[] | undefined
}

interface QuotedLineWithSkus extends QuotedLine {
  readonly catalogSkus: readonly SkuPriceInput[]
  readonly skuBusinessIds: readonly string[]
  readonly skuBusinessIdByAllocationKey: Readonly<Record<string, string>>
}

interface Quotes {
  readonly bySku: ReadonlyMap<string, number | undefined>
  /** For cells that no SKU exists for yet. */
  readonly fallback: number | undefined
}

/** Null: the line has the right prices already. */
export function resolvePartnerQuotePatchForCartItem({
  skus = [],
  ...line
}: QuotedLine & { readonly skus?: readonly CartSku[] | undefined }): PartnerQuotePatch | null {
  const idByKey = buildSkuBusinessIdByAllocationKeyWithFallback(line.skuState, skus)
  const ids = [
    ...skus.map(({ id }) => id),
    line.defaultSkuBusinessId ?? '',
    ...Object.values(idByKey),
  ]
  return resolvePartnerQuoteCartPricingPatch({
    ...line,
    catalogSkus: skus.map(toSkuPriceInput),
    skuBusinessIds: [...new Set(ids.filter(Boolean))],
    skuBusinessIdByAllocationKey: idByKey,
  })
}

export function resolvePartnerQuoteCartPricingPatch(
  line: QuotedLineWithSkus,
): PartnerQuotePatch | null {
  const quotes = resolvePartnerQuoteBySku(line)
  return isMatrixSkuState(line.skuState)
    ? buildMatrixPatch(line.skuState, line, quotes)
    : buildSingleSpecPatch(line, quotes)
}

/** Cells that the line has lost since are left out. */
export function applyPartnerQuotePatchToCartItem(line: CartItem, patch: PartnerQuotePatch): void {
  const { skuState, linePricing } = patch
  if (isMatrixSkuState(line.skuState) && isMatrixSkuState(skuState)) {
    const quoted = skuState.allocations
    line.skuState = mapCells(line.skuState, (cell, key) => {
      const source = ownValue(quoted, key)
      return source ? withLayer(cell, 'history', readExplicitPrice(source.history)) : cell
    })
  }
  if (linePricing) line.linePricing = applyCartLinePricingPatch(line.linePricing, linePricing)
}

/**
 * Where all SKUs sell at one price, the customer's last price for any of them holds for all that he takes; where sizes
 * have prices of their own, for those that sell at the same.
 */
function resolvePartnerQuoteBySku(line: QuotedLineWithSkus): Quotes {
  const { catalogSkus, skuBusinessIds, priceKind = 'retail', arePaid = false } = line
  const { exchanged = [], newestSkus = [], skuBusinessIdByAllocationKey: idByKey } = line
  const quoteOf = (id: string) =>
    readExplicitPrice(ownValue(line.skuLatestQuotedPriceByBusinessId, id))
  const ofProduct = readExplicitPrice(line.productLatestQuotedPrice)
  const isPricedAlike =
    catalogSkus.length <= 1 ||
    deriveProductPriceShape({ ...line, skus: catalogSkus }).retailSummary.shape === 'uniform'
  if (isPricedAlike && priceKind === 'retail' && !arePaid) {
    const known = [averagePrice(exchanged), ofProduct, ...skuBusinessIds.map(quoteOf)]
    const shared = known.find((quote) => quote !== undefined)
    return { bySku: new Map(skuBusinessIds.map((id) => [id, shared])), fallback: shared }
  }
  const retailPrices = new Map(
    catalogSkus.map(({ skuBusinessId, retailPrice }) => [
      skuBusinessId,
      firstExplicitCatalogPrice(retailPrice, line.defaultRetailPrice),
    ]),
  )
  const quoteFor = (id: string) => {
    const price = retailPrices.get(id)
    // Where the catalogue has no price, any that is known is of use.
    if (isPricedAlike || !price) return quoteOf(id) ?? ofProduct
    const isAlike = (other = '') => retailPrices.get(other) === price
    const back = averagePrice(exchanged.filter(({ key }) => isAlike(ownValue(idByKey, key))))
    const last = newestSkus.filter(isAlike).map(quoteOf).find(Boolean)
    return back ?? quoteOf(id) ?? last ?? (priceKind === 'cost' ? ofProduct : undefined)
  }
  return { bySku: new Map(skuBusinessIds.map((id) => [id, quoteFor(id)])), fallback: ofProduct }
}

function averagePrice(pieces: readonly PaidPieces[]): number | undefined {
  const count = safeAdd(...pieces.map(({ quantity }) => quantity))
  return count > 0 ? safeDivide(sumLineAmounts(pieces), count, PIECE_PRICE_SCALE) : undefined
}

function buildSingleSpecPatch(
  { skuState, linePricing, defaultSkuBusinessId, ...line }: QuotedLineWithSkus,
  { bySku }: Quotes,
): PartnerQuotePatch | null {
  const [firstId, ...otherIds] = line.skuBusinessIds
  const skuId = defaultSkuBusinessId || (otherIds.length === 0 ? firstId : undefined)
  const quote = bySku.get(skuId ?? '') ?? readExplicitPrice(line.productLatestQuotedPrice)
  if (quote === linePricing?.history) return null
  return { skuState, linePricing: { history: quote ?? null } }
}

/** A matrix keeps the partner's prices in its cells only. */
function buildMatrixPatch(
  matrix: MatrixSkuState,
  { linePricing, skuBusinessIdByAllocationKey }: QuotedLineWithSkus,
  { bySku, fallback }: Quotes,
): PartnerQuotePatch | null {
  const quoteOf = (key: string) => {
    const skuId = ownValue(skuBusinessIdByAllocationKey, key)
    return skuId !== undefined && bySku.has(skuId) ? bySku.get(skuId) : fallback
  }
  const isRight = (cell: SkuAllocation, key: string) => cell.history === quoteOf(key)
  const isUnchanged = Object.entries(matrix.allocations).every(([key, cell]) => isRight(cell, key))
  const isLineQuoted = linePricing?.history !== undefined
  if (isUnchanged && !isLineQuoted) return null
  const skuState = mapCells(matrix, (cell, key) =>
    isRight(cell, key) ? cell : withLayer(cell, 'history', quoteOf(key)),
  )
  return isLineQuoted ? { skuState, linePricing: { history: null } } : { skuState }
}
