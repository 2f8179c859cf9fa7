/** Stocktakes that were written on this device and never sent. */

import { groupBy } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import {
  type InventoryCheck,
  type InventoryCheckDetail,
  recordsOf,
  type StockMovement,
} from '../../../database/models'

export interface PendingCheck {
  readonly header: InventoryCheck
  readonly lines: readonly InventoryCheckDetail[]
  readonly movements: readonly StockMovement[]
  /** What else this device has moved since then. The books that the count was compared with had none of it. */
  readonly laterMovements: readonly StockMovement[]
}

/**
 * A row keeps the status `created` until it has been sent, even if it is edited in between, so
 * this finds rows that the server has never had.
 */
const IS_NEW = [Q.where('_status', 'created'), Q.where('is_deleted', false)]
/**
 * A stocktake that was changed or cancelled by a later version no longer matches, because its
 * first version is then not the latest.
 */
const IS_FIRST_VERSION = [...IS_NEW, Q.where('event_type', 'created'), Q.where('is_latest', true)]

/**
 * Looks at headers alone, so it can be true where `fetchPendingChecks`, which drops headers
 * without lines, returns nothing.
 */
export async function hasPendingChecks(database: Database): Promise<boolean> {
  const headers = recordsOf(database, 'inventory_checks').query(...IS_FIRST_VERSION)
  return (await headers.fetchCount()) > 0
}

/**
 * Reads the three tables once and joins them in memory by `billKey`, instead of querying for each
 * header.
 */
export async function fetchPendingChecks(database: Database): Promise<readonly PendingCheck[]> {
  const [headers, lines, movements] = await Promise.all([
    recordsOf(database, 'inventory_checks')
      .query(...IS_FIRST_VERSION)
      .fetch(),
    recordsOf(database, 'inventory_check_details')
      .query(...IS_FIRST_VERSION)
      .fetch(),
    recordsOf(database, 'stock_movements')
      .query(...IS_NEW)
      .fetch(),
  ])
  const linesByBill = groupBy(lines, (line) => billKey(line, line.billNo))
  const movementsByBill = groupBy(movements.filter(isOfCheck), (row) =>
    billKey(row, row.referenceNo ?? ''),
  )
  const pending = new Set(headers.map((header) => billKey(header, header.billNo)))
  // Movements of any pending stocktake stay out, not just those of the one being looked at. A sale
  // stays in, and so does a movement of a stocktake that has no pending header.
  const others = movements.filter(
    (row) => !isOfCheck(row) || !pending.has(billKey(row, row.referenceNo ?? '')),
  )
  return headers
    .map((header) => {
      const key = billKey(header, header.billNo)
      // Only movements of the same shop with a strictly later time count: for a header created at
      // 100, one at 100 is left out and one at 101 is taken.
      return {
        header,
        lines: linesByBill.get(key) ?? [],
        movements: movementsByBill.get(key) ?? [],
        laterMovements: others.filter(
          ({ shopId, createdAt }) => shopId === header.shopId && createdAt > header.createdAt,
        ),
      }
    })
    .filter((check) => check.lines.length > 0)
}

function isOfCheck({ referenceType }: StockMovement): boolean {
  return referenceType === 'inventory_check'
}

/**
 * Tenant and shop are part of the key, so bill 7 of two shops gives `t|a|7` and `t|b|7` and their
 * lines never mix.
 */
function billKey(
  { tenantId, shopId }: { readonly tenantId: string; readonly shopId: string },
  billNo: string,
): string {
  return [tenantId, shopId, billNo].join('|')
}
