/** A voided order that is written anew gets one successor: two devices may have voided and reopened it. */

import type { RowFault } from './faults'
import type { History } from './history'
import { comesSecond } from './returns'
import type { Unit } from './units'

export function findSecondReopening(rows: Unit, history: History): RowFault | undefined {
  const reopened = rows.filter(
    ({ table, stored, next }) =>
      (table === 'sales_orders' || table === 'purchase_orders') &&
      !stored &&
      next.eventType === 'created',
  )
  for (const row of reopened) {
    const { table, next } = row
    const first = history.followersOf(table, history.originalOf(table, next))
    if (first.length > 0) return comesSecond(row, first)
  }
  return undefined
}
