/** What has become of a document's goods since: whoever voids it has to know, or they leave the books twice. */

import { businessDocumentStateSql, sqlText } from '@corvane/shared/ledger'
import { safeAdd } from '@corvane/shared/money'
import { formatInventoryShortageMessage, groupBy } from '@corvane/shared/records'
import type { DocumentHeaderTable } from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import { readRecountedSkus } from '../../../bookkeeping/check/recounted'
import { readStockBack } from '../../../bookkeeping/services/movedByDocument'
import { describeSku } from '../../../cart/describeSku'
import { recordsOf } from '../../../database/models'
import { fetchSqlRows } from '../../../database/projections/projectionRows'
import { fetchSkuQuantitiesFromMovementsGroupedByShop } from '../../../database/projections/stockFromMovements'
import { fetchByTenantAndFieldChunks } from '../../../database/queries/chunks'
import {
  type BillKey,
  fetchLiveVersions,
  latestByTenant,
} from '../../../database/queries/versionedRows'

export interface BillInShop extends BillKey {
  readonly shopId: string
}

/** Goods that would leave a shop which has fewer, with what it has. Those of another shop are named with it. */
export async function readMissingGoods(
  database: Database,
  table: DocumentHeaderTable,
  bill: BillInShop,
  canSeeStock: boolean,
): Promise<readonly string[]> {
  const { tenantId, shopId } = bill
  const leaving = (await readStockBack(database, table, bill)).filter(
    ({ quantity }) => quantity < 0,
  )
  if (leaving.length === 0) return []
  const skus = leaving.map(({ movement }) => movement.skuBusinessId)
  const [stock, nameOf, shops] = await Promise.all([
    fetchSkuQuantitiesFromMovementsGroupedByShop(database, tenantId, skus),
    readNames(database, table, bill),
    recordsOf(database, 'shops').query(Q.where('tenant_id', tenantId)).fetch(),
  ])
  const goods = groupBy(leaving, ({ movement }) => `${movement.shopId} ${movement.skuBusinessId}`)
  return [...goods.values()].flatMap((moves) => {
    const [{ movement }] = moves
    const there = stock[movement.shopId]?.[movement.skuBusinessId] ?? 0
    if (safeAdd(there, ...moves.map(({ quantity }) => quantity)) >= 0) return []
    const shop = shops.find(({ id }) => id === movement.shopId && id !== shopId)
    const name = nameOf(movement.skuBusinessId)
    const shortage = formatInventoryShortageMessage(there, canSeeStock)
    return [[...(shop ? [shop.name] : []), name, shortage].join(' ')]
  })
}

/** Of a stocktake: goods that were counted again keep the stock that was found then. */
export async function readRecountedGoods(
  database: Database,
  bill: BillKey,
): Promise<readonly string[]> {
  const skus = await readRecountedSkus(database, bill)
  const nameOf = await readNames(database, 'inventory_checks', bill)
  return skus.map(nameOf)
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
  { tenantId, billNo }: BillKey,
): Promise<readonly string[]> {
  const lines = await Promise.all(
    Object.values(LINE_TABLES)
      .flat()
      .map((table) => fetchLiveVersions(database, table, tenantId, 'bill_no', [billNo])),
  )
  const goods = lines.flat().filter(({ productBusinessId }) => productBusinessId)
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

async function readNames(
  database: Database,
  table: DocumentHeaderTable,
  bill: BillKey,
): Promise<(skuBusinessId: string) => string> {
  const lines = await Promise.all(
    LINE_TABLES[table].map((lineTable) =>
      latestByTenant(database, lineTable, bill.tenantId, Q.where('bill_no', bill.billNo)).fetch(),
    ),
  )
  const names = new Map(lines.flat().map((line) => [line.skuBusinessId, describeSku(line)]))
  return (skuBusinessId) => names.get(skuBusinessId) ?? ''
}
