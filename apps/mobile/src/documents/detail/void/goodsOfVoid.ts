/** What has become of a document's goods since: whoever voids it has to know, or they leave the books twice. */

import { businessDocumentStateSql, sqlText } from '@corvane/shared/ledger'
import { safeAdd } from '@corvane/shared/money'
import { formatInventoryShortageMessage, groupBy } from '@corvane/shared/records'
import { type DocumentHeaderTable, isDeleteInducedInventoryCheckRemark } from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import { readRecountedSkus } from '../../../bookkeeping/check/recounted'
import { readStockBack } from '../../../bookkeeping/services/movedByDocument'
import { describeSku } from '../../../cart/describeSku'
import { recordsOf } from '../../../database/models'
import { fetchSqlRows } from '../../../database/projections/projectionRows'
import { fetchSkuQuantitiesFromMovementsGroupedByShop } from '../../../database/projections/stockFromMovements'
import { fetchByTenantAndFieldChunks } from '../../../database/queries/chunks'
import { readStockCounts } from '../../../database/queries/stockCounts'
import { type BillKey, fetchLiveVersions } from '../../../database/queries/versionedRows'

export interface BillInShop extends BillKey {
  readonly shopId: string
}

/** Goods that would leave a shop which has fewer, with what it has. */
export async function readMissingGoods(
  database: Database,
  table: DocumentHeaderTable,
  bill: BillInShop,
  canSeeStock: boolean,
): Promise<readonly string[]> {
  const { tenantId } = bill
  const leaving = (await readStockBack(database, table, bill)).filter(
    ({ quantity }) => quantity < 0,
  )
  if (leaving.length === 0) return []
  const skus = leaving.map(({ movement }) => movement.skuBusinessId)
  const [stock, nameOf] = await Promise.all([
    fetchSkuQuantitiesFromMovementsGroupedByShop(database, tenantId, skus),
    readNames(database, bill),
  ])
  const goods = groupBy(leaving, ({ movement }) => `${movement.shopId} ${movement.skuBusinessId}`)
  return [...goods.values()].flatMap((moves) => {
    const [{ movement }] = moves
    const there = stock[movement.shopId]?.[movement.skuBusinessId] ?? 0
    if (safeAdd(there, ...moves.map(({ quantity }) => quantity)) >= 0) return []
    return [`${nameOf(movement)} ${formatInventoryShortageMessage(there, canSeeStock)}`]
  })
}

/** Of a stocktake: goods that were counted again keep the stock that was found then. */
export async function readRecountedGoods(
  database: Database,
  bill: BillInShop,
): Promise<readonly string[]> {
  const skus = await readRecountedSkus(database, bill)
  const nameOf = await readNames(database, bill)
  return skus.map((skuBusinessId) => nameOf({ ...bill, skuBusinessId }))
}

/**
 * Of other documents: goods of which a count has found more or fewer since, where they have moved. That may have
 * corrected what the document had wrong, and nobody knows whether goods have come back.
 */
export async function readCountedGoods(
  database: Database,
  bill: BillInShop,
): Promise<readonly string[]> {
  const { tenantId, billNo } = bill
  const moved = await recordsOf(database, 'stock_movements')
    .query(
      Q.where('tenant_id', tenantId),
      Q.where('reference_no', billNo),
      Q.where('is_deleted', false),
    )
    .fetch()
  const [first] = moved
  if (!first) return []
  const skus = moved.map(({ skuBusinessId }) => skuBusinessId)
  const since = Q.where('created_at', Q.gt(first.createdAt.getTime()))
  const [countsOf, nameOf] = await Promise.all([
    readStockCounts(database, tenantId, skus, since),
    readNames(database, bill),
  ])
  const counted = moved.filter((movement) =>
    countsOf(movement).some(
      ({ check, line }) =>
        check &&
        line.actualQuantity !== line.bookQuantity &&
        !isDeleteInducedInventoryCheckRemark(check.remark),
    ),
  )
  return [...new Set(counted.map(nameOf))]
}

/** Where goods go back, and who brings or takes them. */
const RETURNS = [
  ['sales_orders', 'sales_exchanges', 'customer_id'],
  ['purchase_orders', 'purchase_returns', 'supplier_id'],
] as const

/** Later returns of the same goods that name no document: nothing says whether they came with this very one. */
export async function readReturnsSince(
  database: Database,
  { tenantId, billNo }: BillKey,
): Promise<readonly string[]> {
  // With a + SQLite doesn't look for rows by these: it would read all that the shop has.
  const isLive = `+tenant_id = ${sqlText(tenantId)} AND +is_latest = 1 AND +is_deleted = 0`
  const live = (table: string) => `(SELECT * FROM ${table} WHERE ${isLive})`
  const selects = RETURNS.map(
    ([documents, returns, partner]) =>
      `SELECT back.bill_no AS billNo FROM ${live(documents)} document
         CROSS JOIN ${live(LINE_TABLES[documents][0])} line USING (bill_no)
         CROSS JOIN ${live(LINE_TABLES[returns][0])} returned USING (sku_business_id)
         CROSS JOIN ${live(returns)} back ON back.bill_no = returned.bill_no
       WHERE document.bill_no = ${sqlText(billNo)} AND +back.${partner} = document.${partner}
         AND +back.shop_id = document.shop_id AND back.bill_date >= document.bill_date
         AND COALESCE(back.original_order_id, '') = '' AND ${businessDocumentStateSql('back')}`,
  )
  const sql = selects.join(' UNION ')
  const rows = await fetchSqlRows<{ readonly billNo: string }>(database, sql, [])
  return rows.map((row) => row.billNo)
}

/** Goods that were removed before this device was set up: a document that is written anew can't have them. */
export async function readUnknownGoods(
  database: Database,
  bill: BillKey,
): Promise<readonly string[]> {
  const { tenantId } = bill
  const goods = (await readLines(database, bill)).filter(
    ({ productBusinessId }) => productBusinessId,
  )
  const ids = goods.map(({ productBusinessId }) => productBusinessId)
  const known = await fetchByTenantAndFieldChunks(
    database,
    'products',
    tenantId,
    'business_id',
    ids,
  )
  const isKnown = new Set(known.map(({ businessId }) => businessId))
  return goods.filter((line) => !isKnown.has(line.productBusinessId)).map(describeSku)
}

const LINE_TABLES = {
  sales_orders: ['sales_order_details'],
  sales_exchanges: ['sales_exchange_return_details', 'sales_exchange_out_details'],
  purchase_orders: ['purchase_order_details'],
  purchase_returns: ['purchase_return_details'],
  inventory_checks: ['inventory_check_details'],
  inventory_transfers: ['inventory_transfer_details'],
} as const satisfies Readonly<Record<DocumentHeaderTable, unknown>>

/** No two documents have the same number, of whatever kind they are. */
async function readLines(database: Database, { tenantId, billNo }: BillKey) {
  const lines = await Promise.all(
    Object.values(LINE_TABLES)
      .flat()
      .map((table) => fetchLiveVersions(database, table, tenantId, 'bill_no', [billNo])),
  )
  return lines.flat()
}

/** Goods in another shop are named with it. */
async function readNames(
  database: Database,
  bill: BillInShop,
): Promise<(goods: { readonly shopId: string; readonly skuBusinessId: string }) => string> {
  const [lines, shops] = await Promise.all([
    readLines(database, bill),
    recordsOf(database, 'shops').query(Q.where('tenant_id', bill.tenantId)).fetch(),
  ])
  const names = new Map(lines.map((line) => [line.skuBusinessId, describeSku(line)]))
  return ({ shopId, skuBusinessId }) => {
    const shop = shops.find(({ id }) => id === shopId && id !== bill.shopId)
    const name = names.get(skuBusinessId) ?? ''
    return shop ? `${shop.name} ${name}` : name
  }
}
