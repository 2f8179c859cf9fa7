/** What has become of a document's goods since: whoever voids it has to know, or they leave the books twice. */

import {
  buildProductPrimaryDisplay,
  formatVisibleSkuSpecText,
  isDefaultSkuByFields,
} from '@corvane/shared/catalog'
import { type CancellableHeader, isDocumentTerminalCancelled } from '@corvane/shared/ledger'
import { safeAdd } from '@corvane/shared/money'
import { formatInventoryShortageMessage, groupBy } from '@corvane/shared/records'
import type { DocumentHeaderTable } from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import { readRecountedSkus } from '../../../bookkeeping/check/recounted'
import { readStockBack } from '../../../bookkeeping/services/movedByDocument'
import { recordsOf } from '../../../database/models'
import { fetchSkuQuantitiesFromMovementsGroupedByShop } from '../../../database/projections/stockFromMovements'
import { fetchByTenantAndFieldChunks } from '../../../database/queries/chunks'
import {
  type BillKey,
  fetchLiveVersions,
  findLatestHeaderByBillNo,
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

/** Returns of the same goods to the same supplier. Nothing says whether they came with this very purchase. */
export async function readReturnsSincePurchase(
  database: Database,
  bill: BillKey,
): Promise<readonly string[]> {
  const purchase = await findLatestHeaderByBillNo(database, 'purchase_orders', bill)
  if (!purchase) return []
  const ofSupplier = Q.where('supplier_id', purchase.supplierId)
  const returns = latestByTenant(
    database,
    'purchase_returns',
    bill.tenantId,
    ofSupplier,
    ...since(purchase),
  )
  const tables = ['purchase_order_details', 'purchase_return_details'] as const
  return pickWithSameGoods(database, tables, bill, await returns.fetch())
}

/** Goods that the customer has brought back without their sale: they may be those of this one. */
export async function readReturnsSinceSale(
  database: Database,
  bill: BillKey,
): Promise<readonly string[]> {
  const sale = await findLatestHeaderByBillNo(database, 'sales_orders', bill)
  if (!sale) return []
  const ofCustomer = Q.where('customer_id', sale.customerId)
  const exchanges = await latestByTenant(
    database,
    'sales_exchanges',
    bill.tenantId,
    ofCustomer,
    ...since(sale),
  ).fetch()
  const withoutSale = exchanges.filter(({ originalOrderId }) => !originalOrderId)
  const tables = ['sales_order_details', 'sales_exchange_return_details'] as const
  return pickWithSameGoods(database, tables, bill, withoutSale)
}

function since({ shopId, billDate }: { readonly shopId: string; readonly billDate: Date }) {
  return [Q.where('shop_id', shopId), Q.where('bill_date', Q.gte(billDate.getTime()))]
}

/** The numbers of the returns in force that have goods of the document. */
async function pickWithSameGoods(
  database: Database,
  [soldTable, returnedTable]: readonly [LineTable, LineTable],
  { tenantId, billNo }: BillKey,
  returns: readonly (CancellableHeader & { readonly billNo: string })[],
): Promise<readonly string[]> {
  const inForce = returns.filter((one) => !isDocumentTerminalCancelled(one))
  const numbers = inForce.map((one) => one.billNo)
  const [sold, returned] = await Promise.all([
    fetchLiveVersions(database, soldTable, tenantId, 'bill_no', [billNo]),
    fetchLiveVersions(database, returnedTable, tenantId, 'bill_no', numbers),
  ])
  const skus = new Set(sold.map(({ skuBusinessId }) => skuBusinessId))
  const ofDocument = returned.filter(({ skuBusinessId }) => skus.has(skuBusinessId))
  return [...new Set(ofDocument.map((line) => line.billNo))]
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
  return goods.filter((line) => !isKnown.has(line.productBusinessId)).map(describe)
}

const LINE_TABLES = {
  sales_orders: ['sales_order_details'],
  sales_exchanges: ['sales_exchange_return_details', 'sales_exchange_out_details'],
  purchase_orders: ['purchase_order_details'],
  purchase_returns: ['purchase_return_details'],
  inventory_checks: ['inventory_check_details'],
  inventory_transfers: ['inventory_transfer_details'],
} as const satisfies Readonly<Record<DocumentHeaderTable, unknown>>

type LineTable = (typeof LINE_TABLES)[DocumentHeaderTable][number]

interface NamedLine {
  readonly productCode: string
  readonly colorName: string
  readonly sizeName: string
}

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
  const names = new Map(lines.flat().map((line) => [line.skuBusinessId, describe(line)]))
  return (skuBusinessId) => names.get(skuBusinessId) ?? ''
}

/** K1 [蓝 M] */
function describe(line: NamedLine): string {
  const spec = isDefaultSkuByFields(line)
    ? undefined
    : formatVisibleSkuSpecText(line, { fallbackWhenAllSkip: false })
  const name = buildProductPrimaryDisplay(line)
  return spec ? `${name} [${spec}]` : name
}
