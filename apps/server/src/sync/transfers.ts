/**
 * A transfer moves goods between the two shops that it names, out of the one in which it is written: there its writer's
 * rights were checked. Nothing leaves the other shop for it but what it has brought there, once it is voided.
 */

import { isCrossShopTransferStockMovement, SYNC_ERROR_CODES } from '@corvane/shared/sync'
import type { RowFault } from './faults'
import type { History } from './history'
import type { PushedRow } from './pushedRows'
import type { Unit } from './units'

export function findTransferFault(rows: Unit, history: History): RowFault | undefined {
  const transfers = rows.filter(({ table, stored }) => table === 'inventory_transfers' && !stored)
  const elsewhere = transfers.find(({ next }) => next.sourceShopId !== next.shopId)
  if (elsewhere) return refuse(elsewhere, 'sourceShopId')

  const movements = rows.filter(({ table, next }) => isCrossShopTransferStockMovement(table, next))
  const stray = movements.find(
    ({ next }) => !transfers.some((transfer) => names(transfer, next.shopId, next.referenceNo)),
  )
  if (stray) return refuse(stray, 'shopId')
  const taken = movements.find(
    ({ next }) =>
      transfers.every(({ next: { sourceShopId } }) => sourceShopId !== next.shopId) &&
      countPieces(next, movements, history) < 0,
  )
  return taken && refuse(taken, 'quantity')
}

function names({ next }: PushedRow, shopId: unknown, billNo: unknown): boolean {
  return next.billNo === billNo && [next.sourceShopId, next.targetShopId].includes(shopId)
}

/** What the transfer has brought into the movement's shop of its goods, and not taken out again. */
function countPieces(
  { shopId, skuBusinessId, referenceNo }: PushedRow['next'],
  movements: Unit,
  history: History,
): number {
  const rows = [...history.transferredBy(String(referenceNo)), ...movements.map(({ next }) => next)]
  return rows
    .filter((row) => row.shopId === shopId && row.skuBusinessId === skuBusinessId)
    .reduce((sum, { quantity }) => sum + Number(quantity), 0)
}

function refuse(row: PushedRow, field: string): RowFault {
  const message = `The transfer doesn't allow this ${field} in ${row.table}`
  return { row, fault: { code: SYNC_ERROR_CODES.SHOP_MISMATCH, message, field } }
}
