import {
  type ConflictEntityKey,
  isProductAggregateTable,
  normalizeDocumentHeaderTable,
} from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import { createLogger } from '../../../../log/logger'
import { withdrawWork } from '../../discardedWork'
import { runSyncMutationWrite } from '../../mutations/writer'
import { isOrderTable, type OrderAggregateKey, readColumn } from '../../orders/keys'
import { fetchUnsyncedRecords } from '../../orders/unsyncedRows'
import { buildPurgeMutationPlan, fetchUnsyncedProductRows } from './purgePlan'

export interface RollbackRequest {
  readonly table: string
  /** A receipt, payment or expense goes by its bill number too and counts as an order. */
  readonly entityType: 'order' | 'product'
  readonly entityKey: ConflictEntityKey
  /** May be "": the local rows know their tenant. */
  readonly tenantId: string
  readonly reason: string
}

const log = createLogger('RollbackService')

/** Takes back everything about a document or product that the server doesn't have. No copy is kept. */
export async function rollBackWithoutDraft(
  database: Database,
  request: RollbackRequest,
): Promise<void> {
  const { entityType, entityKey } = request
  await runSyncMutationWrite(database, async () => {
    const records =
      entityType === 'product'
        ? await fetchUnsyncedProductRows(database, entityKey.value)
        : await fetchUnsyncedBillRows(database, request)
    const plan = await buildPurgeMutationPlan(database, records, documentsOf(request))
    await withdrawWork(database, plan)
  })
  log.warn('Local changes were taken back', request)
}

/**
 * A refused price is taken back. New SKUs stay: they were not refused, and unsent sales may name them. Those that went
 * with a removal are back with their product.
 */
export async function rollBackProductEdits(database: Database, businessId: string): Promise<void> {
  await runSyncMutationWrite(database, async () => {
    const rows = await fetchUnsyncedProductRows(database, businessId)
    const edited = rows.filter(({ syncStatus }) => syncStatus === 'updated')
    const isRemoved = ({ _raw }: Model) => Reflect.get(_raw, 'is_deleted') === true
    const wasRemoved = edited.some((row) => row.table === 'products' && isRemoved(row))
    const back = rows.filter(
      (row) =>
        wasRemoved &&
        row.syncStatus === 'created' &&
        isProductAggregateTable(row.table) &&
        isRemoved(row),
    )
    const assignments = { isDeleted: false, eventType: 'created' }
    await withdrawWork(database, {
      ...(await buildPurgeMutationPlan(database, edited)),
      fieldUpdates: back.map((record) => ({ record, assignments })),
    })
  })
  log.warn('Changes of a product were taken back', { businessId })
}

/** A new product goes whole. Of one that the server has, what was refused or changed: other new SKUs stay, as above. */
export async function rollBackRefusedProduct(
  database: Database,
  businessId: string,
  refusedIds: ReadonlySet<string>,
): Promise<void> {
  await runSyncMutationWrite(database, async () => {
    const rows = await fetchUnsyncedProductRows(database, businessId)
    const isNew = ({ syncStatus }: Model) => syncStatus === 'created'
    const isWhole = rows.some((row) => row.table === 'products' && isNew(row))
    const refused = rows.filter(({ id }) => refusedIds.has(id))
    const skuIds = refused
      .filter(({ table }) => table === 'product_skus')
      .map((sku) => readColumn(sku, 'business_id'))
    const goes = (row: Model) =>
      refused.includes(row) || !isNew(row) || skuIds.includes(readColumn(row, 'sku_business_id'))
    const records = isWhole ? rows : rows.filter(goes)
    await withdrawWork(database, await buildPurgeMutationPlan(database, records))
  })
  log.warn('A refused product or part of it was taken back', { businessId })
}

/** By the number alone: with another tenant's id the row would not be found, and refused for ever. */
function fetchUnsyncedBillRows(
  database: Database,
  { table, entityKey }: RollbackRequest,
): Promise<readonly Model[]> {
  const headerTable = normalizeDocumentHeaderTable(table)
  return fetchUnsyncedRecords(database, headerTable, 'bill_no', entityKey.value)
}

/** The document's goods and money may be unsent though its versions are not. */
function documentsOf({
  table,
  entityKey,
  tenantId,
}: RollbackRequest): readonly OrderAggregateKey[] {
  const orderTable = normalizeDocumentHeaderTable(table)
  return isOrderTable(orderTable) ? [{ orderTable, billNo: entityKey.value, tenantId }] : []
}
