/** Settlements written here whose version of the order is gone, so that they count towards nothing. */

import { groupBy } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import type { SettlementAllocation } from '../../../database/models'
import { fetchActiveUnsyncedLedgerRows, type LedgerFilter } from '../orders/unsyncedLedger'
import { headerEventExistsByAnchor } from './ledger'
import { isSettledOrderTable, type SettledOrderTable } from './settledOrders'

/**
 * The unsynced settlements of one order that have lost their version; rebase.ts handles such a
 * group in a write of its own.
 */
export interface OrphanGroup {
  readonly table: SettledOrderTable
  readonly tenantId: string
  readonly billNo: string
  /** In the order in which they were written. */
  readonly rows: readonly SettlementAllocation[]
}

/**
 * Without a filter it looks through the unsynced settlements of every order; with one it can be
 * narrowed to a single order, as rebaseGroup does when it reads again.
 */
export async function collectOrphanUnsyncedLedgerRows(
  database: Database,
  filter?: LedgerFilter,
): Promise<{ readonly scanned: number; readonly groups: readonly OrphanGroup[] }> {
  const rows = await fetchActiveUnsyncedLedgerRows(database, filter)
  // The answers line up with rows by index, which the filter below depends on.
  const isAnchored = await Promise.all(
    rows.map(({ orderTable, tenantId, orderBillNo, orderEventId }) =>
      headerEventExistsByAnchor(database, {
        table: orderTable,
        tenantId,
        billNo: orderBillNo,
        eventId: orderEventId ?? '',
      }),
    ),
  )
  const orphans = rows.filter((_, index) => !isAnchored[index])
  const orders = groupBy(orphans, ({ orderTable, tenantId, orderBillNo }) =>
    [orderTable, tenantId, orderBillNo].join(':'),
  )
  // The count includes rows that still have their version, so it can exceed the number of rows in
  // the groups.
  return { scanned: rows.length, groups: [...orders.values()].flatMap(orphanGroupOf) }
}

/**
 * Returns a list of one or none, so that flatMap drops groups whose table is not one of the
 * settled order tables.
 */
function orphanGroupOf(rows: readonly SettlementAllocation[]): readonly OrphanGroup[] {
  const [first] = rows
  if (!first || !isSettledOrderTable(first.orderTable)) return []
  const { orderTable: table, tenantId, orderBillNo: billNo } = first
  // Copied first, because sort works in place and the rows are read-only.
  const inOrder = [...rows].sort((a, b) => a.orderSequence - b.orderSequence)
  return [{ table, tenantId, billNo, rows: inOrder }]
}
