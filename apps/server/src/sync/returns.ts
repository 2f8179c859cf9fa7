/**
 * Goods that were sold come back once: with an exchange, or when the sale is voided. Whoever writes either has seen to
 * that on their device, but another device may have been first.
 */

import { SYNC_ERROR_CODES } from '@corvane/shared/sync'
import { isCancelled } from './documentChain'
import type { Fault, RowFault } from './faults'
import type { History } from './history'
import type { PushedRow } from './pushedRows'
import type { Unit } from './units'

export function findSecondReturn(rows: Unit, history: History): RowFault | undefined {
  const row = rows.find(
    (each) =>
      (voidsSale(each) && isExchanged(String(each.next.billNo), history)) ||
      (isNewExchange(each) && history.saleOf(String(each.next.originalOrderId)).some(isCancelled)),
  )
  return row && { row, fault: RETURNED_ALREADY }
}

export function voidsSale({ table, stored, next }: PushedRow): boolean {
  return table === 'sales_orders' && !stored && isCancelled(next)
}

function isNewExchange({ table, next }: PushedRow): boolean {
  return table === 'sales_exchanges' && next.eventType === 'created'
}

function isExchanged(billNo: string, history: History): boolean {
  return history
    .versionsOf('sales_orders', billNo)
    .flatMap(({ id }) => history.exchangesOf(id))
    .some((exchange) => exchange.isLatest === true && !isCancelled(exchange))
}

const RETURNED_ALREADY: Fault = {
  code: SYNC_ERROR_CODES.CAUSALITY_CONFLICT,
  message: 'The goods of this sale have come back already',
}
