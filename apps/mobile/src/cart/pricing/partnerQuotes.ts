/**
 * The chosen partner's last prices as the `history` layer of a line: below what the user typed, above the
 * catalogue. A patch holds nothing but these, so that what was edited meanwhile stays.
 */

import {
  applyCartLinePricingPatch,
  type CartLinePricing,
  isMatrixSkuState,
  type MatrixSkuState,
  mapCells,
  PIECE_PRICE_SCALE,
  type SkuState,
  withLayer,
} from '@corvane/shared/catalog'
import {
  type PriceKind,
  readExplicitPrice,
  type StoredPrice,
  safeAdd,
  safeDivide,
  sumLineAmounts,
} from '@corvane/shared/money'
import { ownValue } from '@corvane/shared/sync'
import type { CartItem, CartSku } from '../line'
import { buildSkuBusinessIdByAllocationKeyWithFallback, findSkuOfSize } from './skuLookup'

export interface PartnerQuotePatch {
  readonly skuState: SkuState
  /** Null removes the price from the line. */
  readonly linePricing?: { readonly history: number | null } | undefined
}

/** Of one colour and size, and what was paid for each. */
export interface PaidPieces {
  readonly skuBusinessId: string | undefined
  readonly unitPrice: number
  readonly quantity: number
}

/** What is charged for a colour and size on the document itself. */
export interface AgreedPrice extends Omit<PaidPieces, 'quantity'> {
  readonly sizeId: string
}

interface QuotedLine {
  readonly skuState: SkuState
  readonly linePricing?: CartLinePricing | undefined
  readonly skus?: readonly CartSku[] | undefined
  readonly defaultSkuBusinessId?: string | undefined
  /** Of SKUs without a price of their own. */
  readonly defaultRetailPrice?: StoredPrice
  readonly priceKind?: PriceKind | undefined
  /** Of goods that come back: one size may have been a gift, and another not. */
  readonly arePaid?: boolean | undefined
  /** The newest deal first. */
  readonly skuLatestQuotedPriceByBusinessId: ReadonlyMap<string, number | null>
  readonly productLatestQuotedPrice?: StoredPrice
  /** What comes back for these goods: its prices go before all that was agreed. */
  readonly exchanged?: readonly PaidPieces[] | undefined
  /** On a document that is written anew: white costs what black does there, in the same size if that is on it. */
  readonly agreed?: readonly AgreedPrice[] | undefined
}

type QuoteOfSku = (skuBusinessId: string | undefined, sizeId?: string) => number | undefined

/** Null: the line has the right prices already. */
export function resolvePartnerQuotePatchForCartItem(line: QuotedLine): PartnerQuotePatch | null {
  const quoteOf = readQuotes(line)
  return isMatrixSkuState(line.skuState)
    ? buildMatrixPatch(line.skuState, line, quoteOf)
    : buildSingleSpecPatch(line, quoteOf)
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
 * Where all sizes sell at one price, the last deal's holds for all. Else a size goes by its own, and then by the last of those
 * that sell at the same. So do costs and what was paid, which may differ all the same.
 */
function readQuotes({
  skus = [],
  exchanged = [],
  agreed = [],
  priceKind,
  arePaid,
  ...line
}: QuotedLine): QuoteOfSku {
  const quotes = line.skuLatestQuotedPriceByBusinessId
  const ofProduct = readExplicitPrice(line.productLatestQuotedPrice)
  const retailPrices = new Map(skus.map(({ id, retailPrice }) => [id, retailPrice]))
  const retailPriceOf = (id = '') => retailPrices.get(id) || line.defaultRetailPrice
  const newestFirst = [...quotes.keys()].filter((id) => retailPrices.has(id))
  const ownQuoteOf = (id = '') => readExplicitPrice(quotes.get(id))
  return (skuId, sizeId) => {
    const price = retailPriceOf(skuId ?? findSkuOfSize(skus, sizeId)?.id)
    const isAlike = (id: string | undefined) => !price || retailPriceOf(id) === price
    const back = averagePrice(exchanged.filter(({ skuBusinessId }) => isAlike(skuBusinessId)))
    const agreedAlike = agreed.filter(({ skuBusinessId }) => isAlike(skuBusinessId))
    const there = agreedAlike.find((each) => each.sizeId === sizeId) ?? agreedAlike[0]
    const ofAll = skus.every(({ id }) => isAlike(id)) ? ofProduct : undefined
    const isShared = ofAll !== undefined && price && priceKind !== 'cost' && !arePaid
    const own = isShared ? undefined : ownQuoteOf(skuId)
    const ofAlike = ofAll ?? newestFirst.filter(isAlike).map(ownQuoteOf).find(Boolean)
    // What a supplier asks for another size is better than nothing.
    const ofOthers = priceKind === 'cost' ? (agreed[0]?.unitPrice ?? ofProduct) : undefined
    return back ?? there?.unitPrice ?? own ?? ofAlike ?? ofOthers
  }
}

function averagePrice(pieces: readonly PaidPieces[]): number | undefined {
  const count = safeAdd(...pieces.map(({ quantity }) => quantity))
  return count > 0 ? safeDivide(sumLineAmounts(pieces), count, PIECE_PRICE_SCALE) : undefined
}

function buildSingleSpecPatch(
  { skuState, linePricing, defaultSkuBusinessId, skus = [] }: QuotedLine,
  quoteOf: QuoteOfSku,
): PartnerQuotePatch | null {
  const onlyId = skus.length === 1 ? skus[0]?.id : undefined
  const quote = quoteOf(defaultSkuBusinessId || onlyId)
  if (quote === linePricing?.history) return null
  return { skuState, linePricing: { history: quote ?? null } }
}

/** A matrix keeps the partner's prices in its cells only. */
function buildMatrixPatch(
  matrix: MatrixSkuState,
  { linePricing, skus = [] }: QuotedLine,
  quoteOf: QuoteOfSku,
): PartnerQuotePatch | null {
  const idByKey = buildSkuBusinessIdByAllocationKeyWithFallback(matrix, skus)
  const skuState = mapCells(matrix, (cell, key) => {
    const quote = quoteOf(ownValue(idByKey, key), cell.sizeId)
    return cell.history === quote ? cell : withLayer(cell, 'history', quote)
  })
  if (linePricing?.history !== undefined) return { skuState, linePricing: { history: null } }
  const isChanged = Object.entries(matrix.allocations).some(
    ([key, cell]) => skuState.allocations[key] !== cell,
  )
  return isChanged ? { skuState } : null
}
