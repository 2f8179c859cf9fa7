/** Finds documents by how far they are settled. Only their partners' accounts tell: stored is what was paid for each. */

import { resolveSettledStatus } from '@corvane/shared/ledger'
import {
  readRowNumber,
  readRowString,
  type SqlRow,
} from '../../database/projections/projectionRows'
import { isSettledOrderTable, TOTAL_COLUMNS } from '../../services/sync/settlement/settledOrders'
import type { DocumentListQuery } from './listQuery'
import type { Accounts, OpenAmounts } from './openAmounts'

const STATUSES = ['confirmed', 'partial', 'completed']

/** Under which a document may be stored that is settled so far: an account settles it further, and never less. */
export function storedStatuses(settled: string): readonly string[] {
  return STATUSES.slice(0, STATUSES.indexOf(settled) + 1)
}

/** That `whichAreSettled` looks at. */
export function settledColumns(table: string): readonly string[] {
  return isSettledOrderTable(table) ? ['bill_no', 'paid_amount', TOTAL_COLUMNS[table]] : []
}

/** Tells of documents, as they are stored, whether they are settled so far. */
export function whichAreSettled(
  { table, settled }: DocumentListQuery,
  open: OpenAmounts,
): (stored: SqlRow) => boolean {
  if (!settled || !isSettledOrderTable(table)) return () => true
  return (stored) => {
    const finalAmount = readRowNumber(stored, TOTAL_COLUMNS[table])
    const paid = { finalAmount, paidAmount: readRowNumber(stored, 'paid_amount') }
    return resolveSettledStatus(paid, open.get(readRowString(stored, 'bill_no'))) === settled
  }
}

export function accountsOf({ table, tenantId }: DocumentListQuery): Accounts {
  return { tenantId, partnerType: table === 'purchase_orders' ? 'supplier' : 'customer' }
}
