/** Stocktakes that were written on this device and never sent. */

import { type Database, Q } from '@nozbe/watermelondb'
import {
  type InventoryCheck,
  type InventoryCheckDetail,
  recordsOf,
  type StockMovement,
} from '../../../database/models'
import { groupBy } from '../../../database/projections/groupBy'

export interface PendingCheck {
  readonly header: InventoryCheck
  readonly lines: readonly InventoryCheckDetail[]
  readonly movements: readonly StockMovement[]
}

const IS_NEW = [Q.where('_status', 'created'), Q.where('is_deleted', false)]
const IS_FIRST_VERSION = [...IS_NEW, Q.where('event_type', 'created'), Q.where('is_latest', true)]

export async function hasPendingChecks(database: Database): Promise<boolean> {
  const headers = recordsOf(database, 'inventory_checks').query(...IS_FIRST_VERSION)
  return (await headers.fetchCount()) > 0
}

export async function fetchPendingChecks(database: Database): Promise<readonly PendingCheck[]> {
  const [headers, lines, movements] = await Promise.all([
    recordsOf(database, 'inventory_checks')
      .query(...IS_FIRST_VERSION)
      .fetch(),
    recordsOf(database, 'inventory_check_details')
      .query(...IS_FIRST_VERSION)
      .fetch(),
    recordsOf(database, 'stock_movements')
      .query(...IS_NEW, Q.where('reference_type', 'inventory_check'))
      .fetch(),
  ])
  const linesByBill = groupBy(lines, (line) => billKey(line, line.billNo))
  const movementsByBill = groupBy(movements, (row) => billKey(row, row.referenceNo ?? ''))
  return headers
    .map((header) => {
      const key = billKey(header, header.billNo)
      return {
        header,
        lines: linesByBill.get(key) ?? [],
        movements: movementsByBill.get(key) ?? [],
      }
    })
    .filter((check) => check.lines.length > 0)
}

function billKey(
  { tenantId, shopId }: { readonly tenantId: string; readonly shopId: string },
  billNo: string,
): string {
  return [tenantId, shopId, billNo].join('|')
}
