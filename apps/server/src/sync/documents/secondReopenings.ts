/**
 * An order that is written anew takes the place of a voided one. Another device may have reopened it first, or have been
 * paid for it, so that it was not voided after all: with both in the books, the customer would owe twice.
 */

import { isTerminalRow, replacesOrder } from '@corvane/shared/sync'
import type { RowFault } from '../faults'
import type { PushedRow } from '../rows/pushedRows'
import type { History } from './history'
import { comesSecond } from './returns'
import { listVoided, type Unit } from './units'

export function findSecondReopening(rows: Unit, history: History): RowFault | undefined {
  for (const row of rows.filter(isReopening)) {
    const { table, next } = row
    const first = history.followersOf(table, history.originalOf(table, next))
    // Who is told of a voided order might write it anew once more.
    const standing = first.filter((order) => !isTerminalRow(order))
    if (first.length > 0) return comesSecond(row, standing)
  }
  return undefined
}

/** To be asked once the push's other voids are decided about. */
export function findStandingOriginal(rows: Unit, history: History): RowFault | undefined {
  const voided = listVoided(rows)
  const own = new Map<unknown, unknown>(rows.map(({ id, next }) => [id, next.billNo]))
  for (const row of rows.filter(isReopening)) {
    const original = history.originalOf(row.table, row.next)
    const billNo = original[0]?.billNo ?? own.get(row.next.originalOrderId)
    // Nobody has an original that was refused itself.
    if (!original.some(isTerminalRow) && !voided.has(billNo)) return comesSecond(row, original)
  }
  return undefined
}

function isReopening({ table, stored, next }: PushedRow): boolean {
  return !stored && replacesOrder(table, next)
}
