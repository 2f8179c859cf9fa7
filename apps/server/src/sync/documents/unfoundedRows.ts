/**
 * Whoever may only write documents must not take goods, debts or money out of the books with them: every row that comes
 * with a document, a receipt or a payment is one that a device writes for it, and none is missing. Whoever may void
 * could do the same anyway, and what they write is stored as it is.
 */

import { REFERENCE_FAMILY_ALIASES, referenceFamilyOf } from '@corvane/shared/ledger'
import { roundQuantity } from '@corvane/shared/money'
import { groupBy, matchesPermission } from '@corvane/shared/records'
import {
  DOCUMENT_EVENT_SOURCED_DETAIL_TABLES,
  isEventSourcedTable,
  isOpeningFigure,
  normalizeDocumentHeaderTable,
  ownValue,
  SYNC_ERROR_CODES,
  type SyncTableName,
} from '@corvane/shared/sync'
import type { Fault, PushRights, RowFault } from '../faults'
import type { PushedRow } from '../rows/pushedRows'
import { mayVoid } from './documentChain'
import { expectFor, type RowsOf } from './expectedRows'
import type { History } from './history'
import type { Unit } from './units'

export function findUnfoundedRow(
  rows: Unit,
  history: History,
  { caller }: PushRights,
): RowFault | undefined {
  const written = rows.filter(
    (row) =>
      !row.stored && row.next.isDeleted !== true && !mayVoid(guardOf(row), caller.permissions),
  )
  const pushed = groupBy(written, ({ table, next }) => `${table}/${next.billNo}`)
  const places: readonly RowsOf[] = [
    (table, billNo) => (pushed.get(`${table}/${billNo}`) ?? []).map(({ next }) => next),
    history.versionsOf,
  ]
  // Two that say the same stand for one.
  const sources = groupBy(written, ({ table, next }) => [table, next.billNo, next.eventType].join())
  const expected = new Map<string, PushedRow[]>()
  for (const [source] of sources.values()) {
    const ofSource = expectFor({ table: source.table, row: source.next }, places)
    // The void of a document that nobody knows here is not stored, and its device is told why.
    if (!ofSource) return undefined
    for (const { table, says } of ofSource) {
      const key = keyOf(table, says)
      const others = expected.get(key)
      if (others) others.push(source)
      else expected.set(key, [source])
    }
  }
  const mayTakePayment = matchesPermission(caller.permissions, 'sales.final_payment')
  const isStray = ({ table, next }: PushedRow) => {
    // What a receipt has settled is for those to say who take receipts.
    if (table === 'settlement_allocations') return next.direction === 'receipt' && !mayTakePayment
    if (!SAID.has(table) || isOpeningFigure(table, next)) return false
    return !expected.get(keyOf(table, next))?.pop()
  }
  const row = written.find(isStray) ?? [...expected.values()].flat()[0]
  return row && { row, fault: UNFOUNDED }
}

export const UNFOUNDED: Fault = {
  code: SYNC_ERROR_CODES.PERMISSION_DENIED,
  message: 'Without the right to void, a document comes with what its lines say and no more',
}

/** Who may void these could do anything with the row. Whoever writes an exchange may void it, but not the sale. */
export function guardOf({ table, next }: PushedRow): string {
  if (table === 'stock_movements') {
    return ownValue(GUARDS, referenceFamilyOf(String(next.referenceType))) ?? 'sales_orders'
  }
  if (table === 'payments' || next.partnerType === 'supplier') return 'purchase_orders'
  const kind = normalizeDocumentHeaderTable(table)
  return isEventSourcedTable(table) && kind !== 'sales_exchanges' ? kind : 'sales_orders'
}

/** By what moved the goods. */
const GUARDS: Readonly<Record<string, SyncTableName>> = {
  purchase: 'purchase_orders',
  purchase_return: 'purchase_orders',
  inventory_check: 'inventory_checks',
  inventory_transfer: 'inventory_transfers',
  transfer: 'inventory_transfers',
}

const FLOW = ['shopId', 'partnerType', 'partnerId', 'flowType', 'amount', 'referenceNo']

/** What has to be right in a row of the table. */
const SAID: ReadonlyMap<string, readonly string[]> = new Map<string, readonly string[]>([
  ...[...DOCUMENT_EVENT_SOURCED_DETAIL_TABLES].map((table) => [table, ['billNo']] as const),
  ['stock_movements', ['shopId', 'skuBusinessId', 'type', 'quantity', 'referenceNo']],
  ['partner_ar_flows', FLOW],
  ['partner_wallet_flows', FLOW],
  ['receipts', ['shopId', 'customerId', 'amount', 'billNo', 'referenceNo']],
  ['payments', ['shopId', 'supplierId', 'amount', 'billNo', 'referenceNo']],
])

function keyOf(table: string, row: Readonly<Record<string, unknown>>): string {
  const type = String(row.referenceType)
  const values = (SAID.get(table) ?? []).map((field) => row[field])
  const said = values.map((value) => (typeof value === 'number' ? roundQuantity(value) : value))
  return JSON.stringify([table, ownValue(REFERENCE_FAMILY_ALIASES, type) ?? type, ...said])
}
