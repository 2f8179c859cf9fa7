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
  type SkuState,
  withLayer,
} from '@corvane/shared/catalog'
import { type PriceKind, readExplicitPrice, type StoredPrice } from '@corvane/shared/money'
import { ownValue } from '@corvane/shared/sync'
import type { CartItem, CartSku } from '../line'
import { summarizeSearchSkusPrice } from './searchLabels'
import { buildSkuBusinessIdByAllocationKeyWithFallback } from './skuLookup'

export interface PartnerQuotePatch {
  readonly skuState: SkuState
  /** Null removes the price from the line. */
  readonly linePricing?: { readonly history: number | null } | undefined
}

interface ExchangedGoods {
  readonly skuBusinessId: string | undefined
  readonly pricePaid: number | undefined
}

interface QuotedLine {
  readonly skuState: SkuState
  readonly linePricing?: CartLinePricing | undefined
  readonly skus?: readonly CartSku[] | undefined
  readonly defaultSkuBusinessId?: string | undefined
  /** Of SKUs without a price of their own. */
  readonly defaultRetailPrice?: StoredPrice
  readonly priceKind?: PriceKind | undefined
  /** Each at what was paid for it: one size may have been a gift, and another not. */
  readonly comesBack?: boolean | undefined
  /** What comes back for these goods, or with them: those that sell at the same cost what was paid for it. */
  readonly exchanged?: readonly ExchangedGoods[] | undefined
  readonly skuLatestQuotedPriceByBusinessId: ReadonlyMap<string, number | null>
  readonly productLatestQuotedPrice?: StoredPrice
}

type QuoteOfSku = (skuBusinessId: string | undefined) => number | undefined

/** Null: the line has the right prices already. */
export function resolvePartnerQuotePatchForCartItem(line: QuotedLine): PartnerQuotePatch | null {
  const quoteOf = readQuotes(line)
  return isMatrixSkuState(line.skuState)
    ? buildMatrixPatch(line.skuState, line, quoteOf)
    : buildSingleSpecPatch(line, quoteOf)
}

/** Cells that the line has lost since are left out. Goods of a sale keep what was paid there. */
export function applyPartnerQuotePatchToCartItem(line: CartItem, patch: PartnerQuotePatch): void {
  const { skuState, linePricing } = patch
  if (isMatrixSkuState(line.skuState) && isMatrixSkuState(skuState)) {
    const quoted = skuState.allocations
    line.skuState = mapCells(line.skuState, (cell, key) => {
      const source = ownValue(quoted, key)
      if (!source || (line.isOfSale && cell.entered !== undefined)) return cell
      return withLayer(cell, 'history', readExplicitPrice(source.history))
    })
  }
  if (linePricing && !line.isOfSale)
    line.linePricing = applyCartLinePricingPatch(line.linePricing, linePricing)
}

/**
 * Where all SKUs sell at one price, the customer's last price for any of them holds for all. Else each has its own, or
 * the newest of those that sell at the same.
 */
function readQuotes({ skus = [], defaultRetailPrice, ...line }: QuotedLine): QuoteOfSku {
  const quotes = line.skuLatestQuotedPriceByBusinessId
  const quoteOf = (id = '') => readExplicitPrice(quotes.get(id))
  const ofProduct = readExplicitPrice(line.productLatestQuotedPrice)
  const { shape } = summarizeSearchSkusPrice({ skus, kind: 'retail', defaultRetailPrice })
  const isOnePrice = skus.length <= 1 || shape === 'uniform'
  const retailPrices = new Map(skus.map(({ id, retailPrice }) => [id, retailPrice]))
  const retailOf = (id = '') => readExplicitPrice(retailPrices.get(id) ?? defaultRetailPrice)
  const dealt = [...quotes.keys()].filter((id) => retailPrices.has(id) && quoteOf(id) !== undefined)
  const quoteOfAlike = (id?: string) =>
    quoteOf(dealt.find((other) => retailOf(other) === retailOf(id)))
  // What a supplier asks for the style holds while none of its SKUs has a price of its own.
  if (line.priceKind === 'cost')
    return (id) => quoteOf(id) ?? (dealt.length > 0 ? quoteOfAlike(id) : ofProduct)

  return (id) => {
    const retail = retailOf(id)
    const exchanged = line.exchanged?.filter((back) => retailOf(back.skuBusinessId) === retail)
    const paid = Math.max(0, ...(exchanged ?? []).map(({ pricePaid = 0 }) => pricePaid))
    if (paid > 0) return line.comesBack ? (quoteOf(id) ?? paid) : paid
    const shared = (isOnePrice ? ofProduct : undefined) ?? quoteOfAlike(id)
    return isOnePrice && !line.comesBack ? (shared ?? quoteOf(id)) : (quoteOf(id) ?? shared)
  }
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
    const quote = quoteOf(ownValue(idByKey, key))
    return cell.history === quote ? cell : withLayer(cell, 'history', quote)
  })
  if (linePricing?.history !== undefined) return { skuState, linePricing: { history: null } }
  const isChanged = Object.entries(matrix.allocations).some(
    ([key, cell]) => skuState.allocations[key] !== cell,
  )
  return isChanged ? { skuState } : null
}
