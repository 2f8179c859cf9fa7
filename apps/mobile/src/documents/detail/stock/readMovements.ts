/** What has moved the stock of one SKU in one shop, with the documents behind it. */

import { referenceFamilyOf } from '@corvane/shared/ledger'
import { groupBy } from '@corvane/shared/records'
import { type DocumentHeaderTable, ownValue } from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf } from '../../../database/models'
import { type FieldsOf, fetchFields, isAnyOf } from '../../../database/queries/fields'
import { latestByTenant } from '../../../database/queries/versionedRows'
import type { RecordOf } from '../../../database/recordClass'
import type { RouteTarget } from '../../../ui/navigation/routes'
import type { StockMovementTimelineItem } from './timeline'

export interface SkuInShop {
  readonly tenantId: string
  readonly shopId: string
  readonly skuBusinessId: string
  /** Given: only this user's sales are named and can be opened. */
  readonly soldBy: string | undefined
  /**
   * False withholds the supplier's name but still lets the document be opened.
   */
  readonly namesSuppliers: boolean
}

interface Source {
  readonly customerName?: string | null
  readonly supplierName?: string | null
  /**
   * Where a tap on the movement leads. Some detail routes take the id of the document, others its
   * number.
   */
  readonly target: RouteTarget
  /** Of sales: who wrote it. */
  readonly createdBy?: string | null
}

/** By the number of the document. */
type Sources = ReadonlyMap<string, Source>
/**
 * Looks up many documents of one kind at once. A number without a document is simply absent from
 * the result.
 */
type ReadSources = (
  database: Database,
  tenantId: string,
  billNos: readonly string[],
) => Promise<Sources>

/**
 * Reads the movements first, then the documents behind them with one lookup per reference family,
 * and joins the two by document number. Every movement is returned, even if its document is not
 * found or may not be shown.
 */
export async function readStockMovements(
  database: Database,
  { tenantId, shopId, skuBusinessId, soldBy, namesSuppliers }: SkuInShop,
): Promise<readonly StockMovementTimelineItem[]> {
  const ofSku = recordsOf(database, 'stock_movements').query(
    Q.where('tenant_id', tenantId),
    Q.where('shop_id', shopId),
    Q.where('sku_business_id', skuBusinessId),
    Q.where('is_deleted', false),
  )
  const movements = await fetchFields(ofSku, [
    'id',
    'type',
    'referenceType',
    'referenceNo',
    'quantity',
    'operatedAt',
  ])
  // Grouping keeps the number of lookups at the number of families: fifty sales and two purchases
  // need two, not fifty-two.
  const families = groupBy(movements, ({ referenceType }) => referenceFamilyOf(referenceType))
  const sources = new Map(
    await Promise.all(
      [...families].map(async ([family, own]): Promise<readonly [string, Sources | undefined]> => {
        const billNos = own.map(({ referenceNo }) => referenceNo ?? '')
        // A family without a reader yields undefined here, and its movements come back bare.
        return [family, await ownValue(READERS, family)?.(database, tenantId, billNos)]
      }),
    ),
  )
  return movements.map((movement) => {
    const family = referenceFamilyOf(movement.referenceType)
    // Family first, then number, so that documents of two kinds with the same number are not mixed
    // up.
    const source = sources.get(family)?.get(movement.referenceNo ?? '')
    // Only sources that carry createdBy can be hidden, and only sales and exchanges do. With
    // soldBy 'a', a sale written by 'b' is hidden, while a purchase is not.
    const isHidden = soldBy !== undefined && source?.createdBy && source.createdBy !== soldBy
    // The bare movement stays in the list, so the quantities remain complete.
    if (!source || isHidden) return { movement }
    const { customerName, supplierName, target } = source
    // A customer's name goes first and does not depend on namesSuppliers.
    const partnerName = customerName ?? (namesSuppliers ? supplierName : undefined)
    return { movement, target, partnerName: partnerName ?? undefined }
  })
}

/**
 * Serves the incoming and the outgoing side of an exchange. The call can stand above fromHeaders
 * because function declarations are hoisted.
 */
const readExchanges = fromHeaders(
  'sales_exchanges',
  ['customerName', 'createdBy'],
  ({ billNo, customerName, createdBy }) => ({
    customerName,
    createdBy,
    target: ['SalesExchangeDetail', { billNo }],
  }),
)

/**
 * A transfer names no partner, so its source holds the target alone.
 */
const readTransfers = fromHeaders('inventory_transfers', ['id'], ({ id: transferId }) => ({
  target: ['InventoryTransferDetail', { transferId }],
}))

/** By what a movement refers to. Opening stock has no document. */
const READERS: Readonly<Record<string, ReadSources>> = {
  sales: fromHeaders(
    'sales_orders',
    ['id', 'customerName', 'createdBy'],
    ({ id: orderId, customerName, createdBy }) => ({
      customerName,
      createdBy,
      target: ['SalesOrderDetail', { orderId }],
    }),
  ),
  sales_exchange_in: readExchanges,
  sales_exchange_out: readExchanges,
  purchase: fromHeaders(
    'purchase_orders',
    ['id', 'supplierName'],
    ({ id: orderId, supplierName }) => ({
      supplierName,
      target: ['PurchaseOrderDetail', { orderId }],
    }),
  ),
  purchase_return: fromHeaders(
    'purchase_returns',
    ['supplierName'],
    ({ billNo, supplierName }) => ({
      supplierName,
      target: ['PurchaseReturnDetail', { billNo }],
    }),
  ),
  inventory_check: fromHeaders('inventory_checks', ['id'], ({ id: checkId }) => ({
    target: ['InventoryCheckDetail', { checkId }],
  })),
  inventory_transfer: readTransfers,
  transfer: readTransfers,
}

/**
 * Builds a reader for one header table. The caller lists the fields that toSource needs, and the
 * types let toSource use only those and billNo, so a field that was not fetched cannot be read by
 * mistake.
 */
function fromHeaders<
  Table extends DocumentHeaderTable,
  Field extends keyof RecordOf<Table> & string,
>(
  table: Table,
  fields: readonly Field[],
  toSource: (header: FieldsOf<RecordOf<Table>, Field | 'billNo'>) => Source,
): ReadSources {
  return async (database, tenantId, billNos) => {
    // Narrowed by tenant and number, not by shop.
    const documents = latestByTenant(database, table, tenantId, isAnyOf(table, 'bill_no', billNos))
    // The number is fetched for every table, because it becomes the key under which a movement
    // finds its document.
    const headers = await fetchFields(documents, ['billNo', ...fields])
    return new Map(headers.map((header) => [String(header.billNo), toSource(header)]))
  }
}
