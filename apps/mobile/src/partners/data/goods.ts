/** The goods that one customer bought, or one supplier delivered, over a time. */

import type { GoodsSummary } from '@corvane/shared/ledger'
import { asCents, centsToYuan, roundQuantity, sumCents } from '@corvane/shared/money'
import { groupBy } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { enrichPartnerProducts } from '../../queries/partners/partnerDocuments'
import {
  readNewestTrades,
  readTradedGoods,
  type TradedGoods,
  type TradedSums,
} from '../../queries/partners/tradedGoods'
import { BusinessReadContext } from '../../queries/readContext'
import { buildGoodsDocuments, type GoodsDocument } from './goodsDocuments'
import { type PartnerStatementRequest, readPartnerStatement, seenItems } from './statement'

export interface PartnerGoodsRequest extends PartnerStatementRequest {
  /** Given: only what this user sold. */
  readonly soldBy?: string | undefined
}

export interface PartnerGoods {
  readonly summary: GoodsSummary
  /** The greatest amount first. */
  readonly products: readonly PartnerProduct[]
}

export interface PartnerProduct {
  readonly productBusinessId: string
  readonly productCode: string
  readonly categoryName?: string | undefined
  /** Pieces and yuan less what was brought back, and less its share of discounts. */
  readonly quantity: number
  readonly amount: number
  readonly documentCount: number
  readonly billNos: ReadonlySet<string>
}

export async function readPartnerGoods(
  database: Database,
  request: PartnerGoodsRequest,
): Promise<PartnerGoods> {
  // The two results serve different sums: goods holds rows per product, which become the product
  // list and the gross figures, while sums holds only the discount and net amounts of the whole
  // time.
  const { goods, sums } = await readTradedGoods(database, request.partnerType, scopeOf(request))
  // A product can come in several rows, for one among goods brought back, so rows are grouped by
  // id before they are added up. Sorting comes after that, because the amount to sort by exists
  // only for the whole group.
  const products = [...groupBy(goods, ({ productBusinessId }) => productBusinessId).values()]
    .map(sumProduct)
    .sort((one, other) => other.amount - one.amount)
  return {
    summary: summarize(goods, sums),
    products: await enrichPartnerProducts(database, request.tenantId, products),
  }
}

export interface RecentGoodsDocuments {
  /** Of the whole time. */
  readonly count: number
  /** The newest first. */
  readonly documents: readonly GoodsDocument[]
}

/** Takes from the statement no more than the days of these documents: a busy one has tens of thousands. */
export function readRecentGoodsDocuments(
  database: Database,
  request: PartnerGoodsRequest,
  limit: number,
): Promise<RecentGoodsDocuments> {
  // The reads object is handed on to readPartnerStatement below, so the count, the dates and the
  // statement come from one state of the database.
  const { partnerType, soldBy, range } = request
  return new BusinessReadContext(database).withConsistentRead(async (reads) => {
    const scope = scopeOf(request)
    const { count, billDates } = await readNewestTrades(database, partnerType, scope, limit)
    // Relies on billDates being newest first, so that the last one is the oldest day needed.
    const oldest = billDates.at(-1)
    // Without trades there is no day to start from, and the statement need not be read.
    if (oldest === undefined) return { count, documents: [] }
    // With a limit of 3 and bill dates of 9, 8 and 5 May, the statement is read from 5 May to the
    // end of the range, however early the range itself starts.
    const days = { startDate: new Date(oldest), endDate: range.endDate }
    const statement = await readPartnerStatement(database, { ...request, range: days }, reads)
    // The sales of others are taken out before the cut; the other way round they would use up
    // places and leave the list too short. The cut is still needed, as the days read can hold more
    // documents than the limit.
    const documents = buildGoodsDocuments(seenItems(statement, soldBy)).slice(0, limit)
    return { count, documents }
  })
}

/**
 * Both reads of trades use this scope, so they agree on which documents count. The seller goes in
 * for a customer only; for a supplier it is dropped, and the range is spread into its start and
 * end dates.
 */
function scopeOf({
  partnerType,
  tenantId,
  shopId,
  partnerId,
  soldBy: createdBy,
  range,
}: PartnerGoodsRequest) {
  const partner =
    partnerType === 'customer' ? { customerId: partnerId, createdBy } : { supplierId: partnerId }
  return { tenantId, shopId, ...partner, ...range }
}

/**
 * Gross figures come from the goods rows, split by isReturned, but discount and net amount come
 * from sums. With 5 pieces sold and 2 brought back, the quantities are 5, 2 and a net 3.
 */
function summarize(goods: readonly TradedGoods[], sums: readonly TradedSums[]): GoodsSummary {
  const primary = goods.filter(({ isReturned }) => !isReturned)
  const returned = goods.filter(({ isReturned }) => isReturned)
  const primaryQuantity = sumPieces(primary)
  const returnQuantity = sumPieces(returned)
  return {
    discountAmount: yuanOf(sums.map(({ discountCents }) => discountCents)),
    primaryAmount: yuanOf(primary.map(({ cents }) => cents)),
    primaryQuantity,
    returnAmount: yuanOf(returned.map(({ cents }) => cents)),
    returnQuantity,
    netAmount: yuanOf(sums.map(({ netCents }) => netCents)),
    netQuantity: roundQuantity(primaryQuantity - returnQuantity),
  }
}

/**
 * The tuple type demands at least one row, so the first can lend its id and code to the whole
 * group.
 */
function sumProduct(goods: readonly [TradedGoods, ...TradedGoods[]]): PartnerProduct {
  const [{ productBusinessId, productCode }] = goods
  // A document can stand in several rows of a product, and the set counts it once: 'A,B' and 'B,C'
  // make 3 documents, not 4.
  const billNos = new Set(goods.flatMap((each) => each.billNos.split(',')))
  // Pieces get their minus sign here, whereas netCents is added below just as it comes.
  const pieces = goods.map(({ quantity, isReturned }) => (isReturned ? -quantity : quantity))
  return {
    productBusinessId: productBusinessId ?? '',
    productCode: productCode ?? '',
    quantity: roundQuantity(pieces.reduce((sum, quantity) => sum + quantity, 0)),
    amount: yuanOf(goods.map(({ netCents }) => netCents)),
    documentCount: billNos.size,
    billNos,
  }
}

function sumPieces(goods: readonly TradedGoods[]): number {
  return roundQuantity(goods.reduce((sum, { quantity }) => sum + quantity, 0))
}

/**
 * Adds up in cents and converts once at the end: 10 and 20 cents make 30, while 0.1 + 0.2 in yuan
 * would leave a floating point remainder.
 */
function yuanOf(cents: readonly number[]): number {
  return centsToYuan(sumCents(cents.map(asCents)))
}
