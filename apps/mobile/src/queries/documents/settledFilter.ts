/** Finds documents by how far they are settled. Only their partners' accounts tell: stored is what was paid for each. */

import { resolveSettledStatus } from '@corvane/shared/ledger'
import type { Database } from '@nozbe/watermelondb'
import {
  readRowNumber,
  readRowString,
  type SqlRow,
} from '../../database/projections/projectionRows'
import { isSettledOrderTable, TOTAL_COLUMNS } from '../../services/sync/settlement/settledOrders'
import type { DocumentListQuery } from './listQuery'
import { readOpenAmounts } from './openAmounts'

const STATUSES = ['confirmed', 'partial', 'completed']

/** Under which a document may be stored that is settled so far: an account settles it further, and never less. */
export function storedStatuses(settled: string): readonly string[] {
  return STATUSES.slice(0, STATUSES.indexOf(settled) + 1)
}

/** That `whichAreSettled` looks at. */
export function settledColumns(table: string): readonly string[] {
  return isSettledOrderTable(table) ? ['bill_no', 'paid_amount', TOTAL_COLUMNS[table]] : []
}

/** Tells of the named documents, as they are stored, whether they are settled so far. */
export async function whichAreSettled(
  database: Database,
  { table, tenantId, settled }: Pick<DocumentListQuery, 'table' | 'tenantId' | 'settled'>,
  billNos: readonly string[],
): Promise<(stored: SqlRow) => boolean> {
  if (!settled || !isSettledOrderTable(table)) return () => true
  const partnerType = table === 'purchase_orders' ? 'supplier' : 'customer'
  const open = await readOpenAmounts(database, { tenantId, partnerType }, billNos)
  return (stored) => {
    const finalAmount = readRowNumber(stored, TOTAL_COLUMNS[table])
    const paid = { finalAmount, paidAmount: readRowNumber(stored, 'paid_amount') }
    const status = resolveSettledStatus(paid, open.get(readRowString(stored, 'bill_no')))
    return status === (settled === 'confirmed' ? 'unpaid' : settled)
  }
}
