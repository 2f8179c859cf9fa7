/**
 * What receipts and payments have settled. Each settlement counts towards one version of the document, its
 * anchor. One that the server has is certain; one written here counts only while its anchor is here too.
 */

import {
  buildPaymentBillNo,
  buildReceiptBillNo,
  buildSettlementBreakdownsFromRows,
  type SettlementBreakdown,
} from '@corvane/shared/ledger'
import {
  getSettlementAllocationDirectionForOrderTable,
  type SettlementDirection,
} from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import type { SettlementAllocation } from '../../../database/models'
import {
  fetchByTenantAndFieldChunks,
  type ListedValues,
  uniqueNonEmptyStrings,
} from '../../../database/queries/chunks'
import { isSettledOrderTable, type SettledOrderTable } from './settledOrders'

/**
 * Names one version of one document. The event id finds the version, and the bill number must
 * agree with it.
 */
export interface SettlementAnchor {
  readonly table: string
  readonly tenantId: string
  readonly billNo: string
  readonly eventId: string
}

export interface SettledBills {
  readonly database: Database
  readonly table: SettledOrderTable
  readonly tenantId: string
  readonly billNos: readonly string[]
}

/**
 * Deleted rows stay in their tables with a mark, so each query here has to leave them out.
 */
const NOT_DELETED = Q.where('is_deleted', false)

/** Bill numbers by the event id of their versions. */
export async function loadSettlementHeaderAnchors(
  database: Database,
  table: SettledOrderTable,
  tenantId: string,
  eventIds: ListedValues,
): Promise<ReadonlyMap<string, string>> {
  const versions = await fetchByTenantAndFieldChunks(
    database,
    table,
    tenantId,
    'event_id',
    eventIds,
    [NOT_DELETED],
  )
  return new Map(versions.map(({ eventId, billNo }) => [eventId, billNo]))
}

export async function headerEventExistsByAnchor(
  database: Database,
  { table, tenantId, billNo, eventId }: SettlementAnchor,
): Promise<boolean> {
  // `table` may be any string here. One that holds no settled documents has no anchors, and the
  // answer is no without a query.
  if (!isSettledOrderTable(table)) return false
  const anchors = await loadSettlementHeaderAnchors(database, table, tenantId, [eventId])
  // It is not enough that the event exists: found under another bill number, it is no anchor for
  // this document.
  return anchors.get(eventId) === billNo
}

export async function loadAttachedSettlementLedgerRows({
  database,
  table,
  tenantId,
  billNos,
}: SettledBills): Promise<readonly SettlementAllocation[]> {
  const rows = await fetchByTenantAndFieldChunks(
    database,
    'settlement_allocations',
    tenantId,
    'order_bill_no',
    billNos,
    [Q.where('order_table', table), NOT_DELETED],
  )
  // Synced rows count without a look at their anchor, so only the others need their versions
  // loaded.
  const unsynced = rows.filter(({ syncStatus }) => syncStatus !== 'synced')
  const eventIds = unsynced.map(({ orderEventId }) => orderEventId)
  const anchors = await loadSettlementHeaderAnchors(database, table, tenantId, eventIds)
  // An unsent row for SO1 whose event belongs to a version of SO2 is dropped, as is one whose
  // event is not found or that has none.
  return rows.filter(
    ({ syncStatus, orderEventId, orderBillNo }) =>
      syncStatus === 'synced' || anchors.get(orderEventId ?? '') === orderBillNo,
  )
}

/** Those of the receipts or payments that were voided. */
export async function loadCancelledSettlementSourceBillNos({
  database,
  tenantId,
  direction,
  sourceBillNos,
}: {
  readonly database: Database
  readonly tenantId: string
  readonly direction: SettlementDirection
  readonly sourceBillNos: readonly string[]
}): Promise<ReadonlySet<string>> {
  const isReceipt = direction === 'receipt'
  // Voiding writes a further document whose number is derived from the first one's. The search is
  // therefore for the derived numbers, and a receipt is voided if its own is among those found.
  const reversalOf = isReceipt ? buildReceiptBillNo : buildPaymentBillNo
  const reversals = await fetchByTenantAndFieldChunks(
    database,
    isReceipt ? 'receipts' : 'payments',
    tenantId,
    'bill_no',
    sourceBillNos.map((source) => reversalOf(source, 'cancel')),
    [NOT_DELETED],
  )
  const found = new Set(reversals.map(({ billNo }) => billNo))
  // Gives back the numbers that were passed in, not the derived ones, so that callers can compare
  // them with `sourceBillNo`.
  return new Set(sourceBillNos.filter((source) => found.has(reversalOf(source, 'cancel'))))
}

/** By bill number; a document that isn't here has none. `kind` says whose money counts. */
export async function loadOrderSettlementBreakdowns(
  request: SettledBills & { readonly kind: SettlementDirection },
): Promise<Readonly<Record<string, SettlementBreakdown>>> {
  const { database, table, tenantId, kind } = request
  const billNos = uniqueNonEmptyStrings(request.billNos)
  // With nothing to look up, no query is made.
  if (billNos.length === 0) return {}
  // The first version tells what was paid with the document, the latest what was paid in all.
  const isFirstOrLatest = Q.or(Q.where('event_type', 'created'), Q.where('is_latest', true))
  // The two queries do not depend on each other. The search for voided sources has to wait, as it
  // needs the source numbers of the settlements found here.
  const [headerRows, attached] = await Promise.all([
    fetchByTenantAndFieldChunks(database, table, tenantId, 'bill_no', billNos, [
      NOT_DELETED,
      isFirstOrLatest,
    ]),
    loadAttachedSettlementLedgerRows({ ...request, billNos }),
  ])
  const voided = await loadCancelledSettlementSourceBillNos({
    database,
    tenantId,
    direction: getSettlementAllocationDirectionForOrderTable(table) ?? kind,
    sourceBillNos: attached.map(({ sourceBillNo }) => sourceBillNo),
  })
  const ledgerRows = attached.filter(({ sourceBillNo }) => !voided.has(sourceBillNo))
  // For a sale that came with 40 paid and now shows 50, the header rows give 40 and 50 and the
  // ledger a receipt of 10. If that receipt is voided, it is missing from the ledger rows, while
  // the 50 stay as the latest version has them.
  return buildSettlementBreakdownsFromRows({ headerRows, ledgerRows, kind })
}
