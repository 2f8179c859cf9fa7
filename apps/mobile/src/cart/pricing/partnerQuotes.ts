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
  type PriceDefaults,
  type SkuAllocation,
  type SkuPriceInput,
  type SkuState,
  withLayer,
} from '@corvane/shared/catalog'
import { type PriceKind, readExplicitPrice, type StoredPrice } from '@corvane/shared/money'
import { ownValue } from '@corvane/shared/sync'
import { toSkuPriceInput } from '../../queries/products/searchProduct'
import type { CartItem, CartSku } from '../line'
import { buildSkuBusinessIdByAllocationKeyWithFallback } from './skuLookup'

export interface PartnerQuotePatch {
  readonly skuState: SkuState
  /** Null removes the price from the line. */
  readonly linePricing?: { readonly history: number | null } | undefined
}

interface QuotedLine extends PriceDefaults {
  readonly skuState: SkuState
  readonly linePricing?: CartLinePricing | undefined
  readonly defaultSkuBusinessId?: string | undefined
  readonly priceKind?: PriceKind | undefined
  /** Of goods that come back: one size may have been a gift, and another not. */
  readonly arePaid?: boolean | undefined
  readonly skuLatestQuotedPriceByBusinessId: Readonly<Record<string, number | null>>
  readonly productLatestQuotedPrice?: StoredPrice
  /** Goes before all that was agreed, except where sizes have prices of their own. */
  readonly exchangePrice?: number | undefined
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

/** Where all SKUs sell at one price, the customer's last price for any of them holds for all that he takes. */
function resolvePartnerQuoteBySku(line: QuotedLineWithSkus): Quotes {
  const { catalogSkus, skuBusinessIds, priceKind = 'retail', arePaid = false } = line
  const quoteOf = (id: string) =>
    readExplicitPrice(ownValue(line.skuLatestQuotedPriceByBusinessId, id))
  const ofProduct = readExplicitPrice(line.productLatestQuotedPrice)
  const isPricedAlike =
    catalogSkus.length <= 1 ||
    deriveProductPriceShape({ ...line, skus: catalogSkus }).retailSummary.shape === 'uniform'
  if (priceKind === 'cost' || arePaid || !isPricedAlike) {
    const bySku = new Map(skuBusinessIds.map((id) => [id, quoteOf(id) ?? ofProduct]))
    return { bySku, fallback: ofProduct }
  }
  const known = [line.exchangePrice, ofProduct, ...skuBusinessIds.map(quoteOf)]
  const shared = known.find((quote) => quote !== undefined)
  return { bySku: new Map(skuBusinessIds.map((id) => [id, shared])), fallback: shared }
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
