/**
 * Goods that were sold come back once: with an exchange, or when the sale is voided. Whoever writes either has seen to
 * that on their device, but another device may have been first.
 */

import { matchReturns } from '@corvane/shared/ledger'
import { isTerminalRow, SYNC_ERROR_CODES, type SyncRecord } from '@corvane/shared/sync'
import type { RowFault } from '../faults'
import type { PushedRow } from '../rows/pushedRows'
import type { History } from './history'
import { listVoided, type Unit } from './units'

export function findSecondReturn(rows: Unit, history: History): RowFault | undefined {
  const voided = listVoided(rows)
  const own = new Set<unknown>(rows.map(({ id }) => id))
  const isKnown = ({ table, next }: PushedRow) =>
    own.has(next.originalOrderId) || history.originalOf(table, next).length > 0
  for (const row of rows) {
    const { originalOrderId, billNo } = row.next
    const isReturn = isNewExchange(row) && originalOrderId && !voided.has(billNo)
    // Nobody has a sale that was refused.
    if (isReturn && !isKnown(row)) return comesSecond(row, [])
    const first = isVoid(row)
      ? findExchangesOf(row, history)
      : isNewExchange(row)
        ? findEarlierReturns(row, rows, history)
        : []
    if (first.length > 0) return comesSecond(row, first)
  }
  return undefined
}

function isVoid({ table, stored, next }: PushedRow): boolean {
  return table === 'sales_orders' && !stored && isTerminalRow(next)
}

/** The device tells its user which documents were first. */
export function comesSecond(row: PushedRow, first: readonly SyncRecord[]): RowFault {
  const standingBillNo = [...new Set(first.map(({ billNo }) => billNo))].join('、')
  const message = `Another device was first with ${standingBillNo}`
  const fault = { code: SYNC_ERROR_CODES.CAUSALITY_CONFLICT, message }
  return { row, fault, ...(standingBillNo && { context: { standingBillNo } }) }
}

function isNewExchange({ table, stored, next }: PushedRow): boolean {
  return table === 'sales_exchanges' && !stored && next.eventType === 'created'
}

function findExchangesOf({ next }: PushedRow, history: History): readonly SyncRecord[] {
  const versions = history.versionsOf('sales_orders', String(next.billNo))
  return history.followersOf('sales_exchanges', versions)
}

/** The void of the sale, or exchanges that leave less of it than comes back now. */
function findEarlierReturns(
  { table, next }: PushedRow,
  rows: Unit,
  history: History,
): readonly SyncRecord[] {
  const sale = history.originalOf(table, next)
  const end = sale.find(isTerminalRow)
  if (end) return [end]
  const exchanges = history.followersOf(table, sale).map((exchange) => ({
    exchange,
    lines: history.linesOf('sales_exchange_return_details', String(exchange.billNo)),
  }))
  const sold = history.linesOf('sales_order_details', String(sale[0]?.billNo))
  const returned = exchanges.flatMap(({ lines }) => lines)
  // Where more comes back than was sold and the user knows it, the lines name none of the sale.
  const claims = new Set(
    rows
      .filter((row) => row.table === 'sales_exchange_return_details' && row.next.originalDetailId)
      .map((row) => row.next),
  )
  const taken = new Set(
    matchReturns(sold.map(readGoods), [...returned, ...claims].map(readGoods))
      .filter(({ left }) => left < 0)
      .map((line) => line.returned.map(({ goods }) => goods.row))
      .filter((back) => back.some((row) => claims.has(row)))
      .flat(),
  )
  return exchanges
    .filter(({ lines }) => lines.some((row) => taken.has(row)))
    .map(({ exchange }) => exchange)
}

function readGoods(row: SyncRecord) {
  return {
    row,
    skuBusinessId: String(row.skuBusinessId),
    productCode: String(row.productCode ?? ''),
    colorName: String(row.colorName ?? ''),
    sizeName: String(row.sizeName ?? ''),
    quantity: Number(row.quantity),
    unitPrice: Number(row.unitPrice),
  }
}
