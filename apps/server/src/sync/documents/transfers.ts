/**
 * A transfer moves goods between the two shops that it names, out of the one in which it is written: there its writer's
 * rights were checked. Nothing leaves the other shop for it but what it has brought there, once it is voided.
 */

import { isCrossShopTransferStockMovement, SYNC_ERROR_CODES } from '@corvane/shared/sync'
import type { RowFault } from '../faults'
import type { PushedRow } from '../rows/pushedRows'
import type { History } from './history'
import type { Unit } from './units'

export function findTransferFault(rows: Unit, history: History): RowFault | undefined {
  const transfers = rows.filter(({ table, stored }) => table === 'inventory_transfers' && !stored)
  const elsewhere = transfers.find(({ next }) => next.sourceShopId !== next.shopId)
  if (elsewhere) return refuse(elsewhere, 'sourceShopId')

  const movements = rows.filter(({ table, next }) => isCrossShopTransferStockMovement(table, next))
  const named = new Set(
    transfers.flatMap(({ next: { billNo, sourceShopId, targetShopId } }) =>
      [sourceShopId, targetShopId].map((shopId) => `${billNo}/${shopId}`),
    ),
  )
  const stray = movements.find(({ next }) => !named.has(`${next.referenceNo}/${next.shopId}`))
  if (stray) return refuse(stray, 'shopId')
  const sources = new Set(transfers.map(({ next }) => next.sourceShopId))
  const pieces = countPieces(movements, history)
  const taken = movements.find(
    ({ next }) => !sources.has(next.shopId) && (pieces.get(placeOf(next)) ?? 0) < 0,
  )
  return taken && refuse(taken, 'quantity')
}

/** What the transfers have brought into each shop of their goods, and not taken out again. */
function countPieces(movements: Unit, history: History): ReadonlyMap<string, number> {
  const billNos = new Set(movements.map(({ next }) => String(next.referenceNo)))
  const stored = [...billNos].flatMap(history.transferredBy)
  const pieces = new Map<string, number>()
  for (const row of [...stored, ...movements.map(({ next }) => next)]) {
    const place = placeOf(row)
    pieces.set(place, (pieces.get(place) ?? 0) + Number(row.quantity))
  }
  return pieces
}

function placeOf({ referenceNo, shopId, skuBusinessId }: PushedRow['next']): string {
  return [referenceNo, shopId, skuBusinessId].join('/')
}

function refuse(row: PushedRow, field: string): RowFault {
  const message = `The transfer doesn't allow this ${field} in ${row.table}`
  return { row, fault: { code: SYNC_ERROR_CODES.SHOP_MISMATCH, message, field } }
}
