/** Which documents a receipt or payment settles, and what is to be taken back from them when it is voided. */

import { isDocumentTerminalCancelled, netLinkedAllocationFromLedger } from '@corvane/shared/ledger'
import {
  getSettlementAllocationDirectionForOrderTable,
  type SettlementDirection,
} from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import { uniqueBy } from '../../../database/projections/unique'
import { fetchByTenantAndFieldChunks } from '../../../database/queries/chunks'
import { findLatestHeaderByBillNo } from '../../../database/queries/versionedRows'
import { loadAttachedSettlementLedgerRows } from './ledger'
import { isSettledOrderTable, type SettledOrder, type SettledOrderTable } from './settledOrders'

/**
 * The table is a plain string here, as the ledger row has it; readRollbackTarget narrows it before
 * it reads from that table.
 */
interface LinkedOrder {
  readonly orderTable: string
  readonly orderBillNo: string
}

/**
 * Made by readRollbackTarget only where netAmount is above 0, so a caller need not check for
 * orders with nothing left to take back.
 */
export interface RollbackTarget {
  readonly orderTable: SettledOrderTable
  readonly orderBillNo: string
  /** The version in force. */
  readonly head: SettledOrder
  /** What the receipt or payment still settles of it. */
  readonly netAmount: number
}

interface SettlementSource {
  readonly database: Database
  readonly tenantId: string
  readonly direction: SettlementDirection
  readonly sourceBillNo: string
}

/** By table and bill number. */
export async function queryLinkedOrderBillNosBySource({
  database,
  tenantId,
  direction,
  sourceBillNo,
}: SettlementSource): Promise<readonly LinkedOrder[]> {
  // The direction is part of the query because a bill number by itself doesn't say whether it
  // belongs to a receipt or a payment. Deleted rows are left out.
  const settlements = await fetchByTenantAndFieldChunks(
    database,
    'settlement_allocations',
    tenantId,
    'source_bill_no',
    [sourceBillNo],
    [Q.where('direction', direction), Q.where('is_deleted', false)],
  )
  // Amounts are dropped on purpose: an order can have several rows from one source, and what they
  // come to is worked out per order in readRollbackTarget.
  const orders = settlements.map(({ orderTable, orderBillNo }) => ({ orderTable, orderBillNo }))
  // Two rows for the same order become one entry; otherwise the order would become a target twice
  // and its net amount would be taken back twice. Sorting makes the result independent of the
  // order in which the query returns rows.
  return [
    ...uniqueBy(orders, ({ orderTable, orderBillNo }) => `${orderTable}:${orderBillNo}`),
  ].sort(
    (a, b) =>
      a.orderTable.localeCompare(b.orderTable) || a.orderBillNo.localeCompare(b.orderBillNo),
  )
}

/**
 * Orders are read side by side, yet the targets keep the sorted order, since Promise.all returns
 * results by position. Orders that yield undefined drop out.
 */
export async function readLinkedCancelRollbackTargets(
  source: SettlementSource,
): Promise<readonly RollbackTarget[]> {
  const orders = await queryLinkedOrderBillNosBySource(source)
  const targets = await Promise.all(orders.map((order) => readRollbackTarget(source, order)))
  return targets.flatMap((target) => target ?? [])
}

async function readRollbackTarget(
  { database, tenantId, direction, sourceBillNo }: SettlementSource,
  order: LinkedOrder,
): Promise<RollbackTarget | undefined> {
  const { orderTable: table, orderBillNo: billNo } = order
  if (!isSettledOrderTable(table)) return undefined
  // The table itself implies a direction. A row that contradicts it is skipped and not rolled
  // back.
  if (getSettlementAllocationDirectionForOrderTable(table) !== direction) return undefined
  const head = await findLatestHeaderByBillNo(database, table, { tenantId, billNo })
  // With no version in force, or a cancelled one, there is no order from which an amount could be
  // taken back.
  if (!head || isDocumentTerminalCancelled(head)) return undefined
  const rows = await loadAttachedSettlementLedgerRows({
    database,
    table,
    tenantId,
    billNos: [billNo],
  })
  // The rows were loaded for the order, not for the source, so the source's number has to be
  // passed on to pick out its share.
  const netAmount = netLinkedAllocationFromLedger(rows, sourceBillNo)
  return netAmount > 0 ? { orderTable: table, orderBillNo: billNo, head, netAmount } : undefined
}
