/** What a partner paid for goods before: the lines of the partner's documents in force. */

import {
  assertPartnerQuoteSourcesForRole,
  PARTNER_QUOTE_SOURCE_REGISTRY,
  type PartnerQuoteLookup,
  type PartnerQuoteSource,
  type PartnerTradeFact,
  PIECE_PRICE_SCALE,
  pickLatestPartnerQuotes,
  productOfStyle,
} from '@corvane/shared/catalog'
import { businessDocumentStateSql } from '@corvane/shared/ledger'
import type { Database } from '@nozbe/watermelondb'
import { fetchSqlRows, readRowNumber } from '../../database/projections/projectionRows'
import { type ListedValues, uniqueNonEmptyStrings } from '../../database/queries/chunks'

interface TradeQuery {
  readonly tenantId: string
  readonly shopId: string | undefined
  /** Deals of the shop, or of all shops of the tenant. */
  readonly scope: 'shop' | 'tenant'
  /** What holds for the next deal, or what was paid in the end: goods that come back bring no more. */
  readonly price: 'agreed' | 'paid'
  readonly partnerId: string
  readonly skuBusinessIds: ListedValues
  readonly productBusinessIds: ListedValues
}

export interface PartnerTradeFactRequest extends TradeQuery {
  readonly source: PartnerQuoteSource
}

export interface PartnerQuoteRequest extends TradeQuery {
  readonly partnerRole: 'customer' | 'supplier'
  readonly sources: readonly PartnerQuoteSource[]
}

export interface PartnerQuoteRepository {
  /** The answer has a key for every id asked for, known to the catalogue or not. */
  readonly loadPartnerQuotes: (request: PartnerQuoteRequest) => Promise<PartnerQuoteLookup>
}

export function createPartnerQuoteRepository(database: Database): PartnerQuoteRepository {
  return {
    async loadPartnerQuotes({ sources, partnerRole, ...query }) {
      assertPartnerQuoteSourcesForRole(partnerRole, sources)
      const read = sources.map((source) => loadPartnerTradeFacts(database, { ...query, source }))
      const facts = (await Promise.all(read)).flat()
      // Of one document the dearest line counts: a flawed piece or a gift says nothing of the others.
      const dearestLast = facts.map((fact) => {
        return { ...fact, createdAtMs: 0, sequence: 0, sortOrder: fact.piecePrice }
      })
      return pickLatestPartnerQuotes(dearestLast, {
        partnerId: query.partnerId,
        skuBusinessIds: uniqueNonEmptyStrings(query.skuBusinessIds),
        productBusinessIds: uniqueNonEmptyStrings(query.productBusinessIds),
      })
    },
  }
}

const MANY_DOCUMENTS = 1000

/** None was agreed for a gift, nor for goods that were taken for others of their style, at what was paid for those. */
const AGREED_PRICE = `CASE WHEN EXISTS (
    SELECT 1 FROM sales_exchange_return_details r
    WHERE r.bill_no = d.bill_no AND +r.product_business_id = d.product_business_id
      AND +r.product_code IS d.product_code
      AND +r.tenant_id = d.tenant_id AND +r.is_latest = 1 AND +r.is_deleted = 0
  ) THEN NULL ELSE NULLIF(d.unit_price, 0) END`

/**
 * Starts from the partner's documents, of which there are fewer than lines of a best seller. For customers
 * without a name it is the other way round: they share one row, and a third of all sales.
 */
export async function loadPartnerTradeFacts(
  database: Database,
  request: PartnerTradeFactRequest,
): Promise<readonly PartnerTradeFact[]> {
  const { tenantId, partnerId, source } = request
  const { headerTable, detailTable, partnerColumn, totalColumn } =
    PARTNER_QUOTE_SOURCE_REGISTRY[source]
  const skuBusinessIds = uniqueNonEmptyStrings(request.skuBusinessIds)
  const productBusinessIds = uniqueNonEmptyStrings(
    uniqueNonEmptyStrings(request.productBusinessIds).map(productOfStyle),
  )
  const isAsked = skuBusinessIds.length + productBusinessIds.length > 0
  const shopId = request.scope === 'shop' ? request.shopId : undefined
  if (!tenantId || !partnerId || !isAsked || (request.scope === 'shop' && !shopId)) return []

  const ofPartner = `h.tenant_id = ? AND h.${partnerColumn} = ? AND h.is_latest = 1 AND h.is_deleted = 0`
  const many = await fetchSqlRows(
    database,
    `SELECT 1 FROM ${headerTable} h WHERE ${ofPartner} LIMIT 1 OFFSET ${MANY_DOCUMENTS}`,
    [tenantId, partnerId],
  )
  const tables = [`${headerTable} h`, `${detailTable} d`]
  if (many.length > 0) tables.reverse()
  const discount = `COALESCE(1.0 * h.discount_amount / h.${totalColumn}, 0)`
  const paidPrice = `ROUND(d.unit_price * (1 - ${discount}), ${PIECE_PRICE_SCALE})`
  const rows = await fetchSqlRows(
    database,
    `SELECT d.product_business_id AS productBusinessId, d.product_code AS productCode, d.sku_business_id AS skuBusinessId,
       ${request.price === 'paid' ? paidPrice : AGREED_PRICE} AS piecePrice,
       COALESCE(NULLIF(h.bill_date, 0), h.created_at) AS billDateMs, d.created_at AS createdAtMs,
       d.sequence, d.sort_order AS sortOrder, d.event_type AS eventType
     FROM ${tables.join(' CROSS JOIN ')} ON d.bill_no = h.bill_no
     WHERE ${ofPartner} AND ${businessDocumentStateSql('h')}
       AND +d.tenant_id = h.tenant_id AND +d.is_latest = 1 AND +d.is_deleted = 0
       AND (d.sku_business_id IN (SELECT value FROM json_each(?))
         OR d.product_business_id IN (SELECT value FROM json_each(?)))
       AND d.product_business_id != ''
       ${shopId ? 'AND +h.shop_id = ? AND +d.shop_id = h.shop_id' : ''}`,
    [
      tenantId,
      partnerId,
      JSON.stringify(skuBusinessIds),
      JSON.stringify(productBusinessIds),
      ...(shopId ? [shopId] : []),
    ],
  )
  return rows.map((row) => ({
    source,
    partnerId,
    productBusinessId: String(row.productBusinessId),
    productCode: String(row.productCode ?? ''),
    skuBusinessId: typeof row.skuBusinessId === 'string' ? row.skuBusinessId : null,
    piecePrice: typeof row.piecePrice === 'number' ? row.piecePrice : Number.NaN,
    billDateMs: readRowNumber(row, 'billDateMs'),
    createdAtMs: readRowNumber(row, 'createdAtMs'),
    sequence: readRowNumber(row, 'sequence'),
    sortOrder: typeof row.sortOrder === 'number' ? row.sortOrder : null,
    cancelled: row.eventType === 'cancelled',
  }))
}
