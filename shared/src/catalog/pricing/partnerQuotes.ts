/** The partner's last traded price for the goods of a line, found among past documents. */

import { isExplicitFiniteUnitPrice } from '../../money/unitPrice'
import { CODE_SEPARATOR } from '../codes/codes'

/** Returns never give a quote: goods come back at the price of their sale. */
export const PARTNER_QUOTE_SOURCE_REGISTRY = {
  sales_order: {
    role: 'customer',
    headerTable: 'sales_orders',
    detailTable: 'sales_order_details',
    partnerColumn: 'customer_id',
    totalColumn: 'total_amount',
  },
  sales_exchange_out: {
    role: 'customer',
    headerTable: 'sales_exchanges',
    detailTable: 'sales_exchange_out_details',
    partnerColumn: 'customer_id',
    totalColumn: 'out_total_amount',
  },
  purchase_order: {
    role: 'supplier',
    headerTable: 'purchase_orders',
    detailTable: 'purchase_order_details',
    partnerColumn: 'supplier_id',
    totalColumn: 'total_amount',
  },
} as const

export type PartnerQuoteSource = keyof typeof PARTNER_QUOTE_SOURCE_REGISTRY

export const PARTNER_QUOTE_SOURCES: readonly PartnerQuoteSource[] = [
  'sales_order',
  'sales_exchange_out',
  'purchase_order',
]

/** One line of a past document. */
export interface PartnerTradeFact {
  readonly source: PartnerQuoteSource
  readonly partnerId: string
  readonly productBusinessId: string
  readonly productCode?: string | undefined
  readonly skuBusinessId: string | null
  readonly piecePrice: number
  /** The bill date, or the time of creation of a document without one. */
  readonly billDateMs?: number | null | undefined
  readonly createdAtMs?: number | null | undefined
  readonly sequence?: number | null | undefined
  readonly sortOrder?: number | null | undefined
  readonly cancelled: boolean
}

type Quotes = ReadonlyMap<string, number | null>

/** Holds every id that was asked for, the newest deal first; null means that the partner never traded it. */
export interface PartnerQuoteLookup {
  readonly bySku: Quotes
  readonly byProduct: Quotes
}

export interface PartnerQuoteQuery {
  readonly partnerId: string
  readonly skuBusinessIds?: readonly string[] | undefined
  readonly productBusinessIds?: readonly string[] | undefined
}

/**
 * All goods that are sold by their hang tag share one product, and only the code on their lines tells their styles
 * apart. Who asks for one names it by this id in place of the product's.
 */
export function tagStyleId(productBusinessId: string, productCode: string): string {
  return productBusinessId + CODE_SEPARATOR + productCode
}

export function productOfStyle(styleId: string): string {
  return styleId.split(CODE_SEPARATOR, 1).join()
}

const RECENCY_KEYS = ['billDateMs', 'createdAtMs', 'sequence', 'sortOrder'] as const

export function listPartnerQuoteSourcesForRole(role: string): readonly PartnerQuoteSource[] {
  return PARTNER_QUOTE_SOURCES.filter(
    (source) => PARTNER_QUOTE_SOURCE_REGISTRY[source].role === role,
  )
}

export function assertPartnerQuoteSourcesForRole(role: string, sources: readonly string[]): void {
  const allowed: readonly string[] = listPartnerQuoteSourcesForRole(role)
  const foreign = sources.filter((source) => !allowed.includes(source))
  if (foreign.length === 0) return
  throw new Error(`[partner-quote] sources ${foreign.join(', ')} do not belong to role "${role}"`)
}

export function isEffectivePartnerTradeFact(fact: PartnerTradeFact): boolean {
  return !fact.cancelled && isExplicitFiniteUnitPrice(fact.piecePrice)
}

/** Sorts the most recent first. */
export function comparePartnerTradeFactRecency(a: PartnerTradeFact, b: PartnerTradeFact): number {
  for (const key of RECENCY_KEYS) {
    const difference = (b[key] ?? 0) - (a[key] ?? 0)
    // NaN is no difference either: the next key decides.
    if (difference) return difference
  }
  return 0
}

export function pickLatestPartnerQuotes(
  facts: readonly PartnerTradeFact[],
  { partnerId, skuBusinessIds, productBusinessIds }: PartnerQuoteQuery,
): PartnerQuoteLookup {
  const latestFirst = facts
    .filter((fact) => fact.partnerId === partnerId && isEffectivePartnerTradeFact(fact))
    .sort(comparePartnerTradeFactRecency)
  return {
    bySku: firstPrices(skuBusinessIds, latestFirst, (fact) => [fact.skuBusinessId]),
    byProduct: firstPrices(
      productBusinessIds,
      latestFirst,
      ({ productBusinessId: id, productCode = '' }) => [id, tagStyleId(id, productCode)],
    ),
  }
}

export function resolvePartnerQuoteForLine(
  { bySku, byProduct }: PartnerQuoteLookup,
  line: { readonly skuBusinessId?: string | null | undefined; readonly productBusinessId: string },
): number | null {
  return readQuote(bySku, line.skuBusinessId) ?? readQuote(byProduct, line.productBusinessId)
}

function firstPrices(
  askedIds: readonly string[] = [],
  facts: readonly PartnerTradeFact[],
  idsOf: (fact: PartnerTradeFact) => readonly (string | null)[],
): Quotes {
  const traded = new Map<string, number>()
  for (const fact of facts) {
    for (const id of idsOf(fact)) if (id && !traded.has(id)) traded.set(id, fact.piecePrice)
  }
  const asked = new Set(askedIds.filter(Boolean))
  const dealt = [...traded].filter(([id]) => asked.delete(id))
  return new Map([...dealt, ...[...asked].map((id) => [id, null] as const)])
}

function readQuote(quotes: Quotes, id: string | null | undefined): number | null {
  return quotes.get(id ?? '') ?? null
}
