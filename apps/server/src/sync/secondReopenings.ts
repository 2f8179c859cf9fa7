/**
 * An order that is written anew takes the place of a voided one. Another device may have reopened it first, or have been
 * paid for it, so that it was not voided after all: with both in the books, the customer would owe twice.
 */

import { isTerminalRow } from '@corvane/shared/sync'
import type { RowFault } from './faults'
import type { History } from './history'
import type { PushedRow } from './pushedRows'
import { comesSecond } from './returns'
import type { Unit } from './units'

export function findSecondReopening(rows: Unit, history: History): RowFault | undefined {
  for (const row of rows.filter(isReopening)) {
    const { table, next } = row
    const first = history.followersOf(table, history.originalOf(table, next))
    if (first.length > 0) return comesSecond(row, first)
  }
  return undefined
}

/** To be asked once the push's own voids are decided about. */
export function findStandingOriginal(rows: Unit, history: History): RowFault | undefined {
  for (const row of rows.filter(isReopening)) {
    const original = history.originalOf(row.table, row.next)
    // Nobody has an original that was refused itself.
    if (!original.some(isTerminalRow)) return comesSecond(row, original)
  }
  return undefined
}

export function isReopening({ table, stored, next }: PushedRow): boolean {
  const isOrder = table === 'sales_orders' || table === 'purchase_orders'
  return isOrder && !stored && next.eventType === 'created' && Boolean(next.originalOrderId)
}
