/** Receipts, payments and expenses are voided by their number: each has one of its own, and its void takes back as much. */

import { isNumberedMoney, numbersOfMoney } from '@corvane/shared/ledger'
import { groupBy } from '@corvane/shared/records'
import { SYNC_ERROR_CODES, SYNC_FIELD_MAX_LENGTHS } from '@corvane/shared/sync'
import type { Fault, RowFault } from '../faults'
import type { History } from './history'
import type { Unit } from './units'

export function findWrongMoney(rows: Unit, history: History): RowFault | 'waits' | undefined {
  const money = rows.flatMap((row) => {
    const { table, stored, next } = row
    return stored || next.isDeleted === true || !isNumberedMoney(table) ? [] : { row, table, next }
  })
  const pushed = groupBy(money, ({ table, next }) => `${table}/${next.billNo}`)
  for (const { row, table, next } of money) {
    const { original, reversal } = numbersOfMoney(table, String(next.billNo))
    const own = pushed.get(`${table}/${original}`) ?? []
    const paid = [...history.versionsOf(table, original), ...own.map((one) => one.next)]
    // A server that was put back to a backup gets it from another device.
    if (paid.length === 0) return 'waits'
    const amount = Number(next.amount)
    const isWrong =
      next.billNo === reversal
        ? paid.every((one) => Number(one.amount) !== 0 - amount)
        : paid.length > 1 ||
          reversal.length > SYNC_FIELD_MAX_LENGTHS[table].billNo ||
          (table === 'expenses' && amount < 0)
    if (isWrong) return { row, fault: TAKEN }
  }
  return undefined
}

/** Whoever has entered it can do so once more, with another number. */
export const TAKEN: Fault = {
  code: SYNC_ERROR_CODES.UNIQUE_VIOLATION,
  message: 'The number belongs to another receipt, payment or expense',
}
