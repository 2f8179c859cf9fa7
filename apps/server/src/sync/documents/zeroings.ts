/**
 * The stocktake that takes the stock of a removed product to 0 can't be voided. So no other may pass for one: it would
 * keep the owner from taking it back.
 */

import { isDeleteInducedInventoryZeroingWrite, SYNC_ERROR_CODES } from '@corvane/shared/sync'
import type { Fault, PushRights, RowFault } from '../faults'
import type { PushedRow } from '../rows/pushedRows'
import type { History } from './history'
import type { Unit } from './units'

export function findZeroingFault(
  rows: Unit,
  history: History,
  { batchEvidence }: PushRights,
): RowFault | undefined {
  const isZeroing = ({ table, next }: PushedRow) =>
    isDeleteInducedInventoryZeroingWrite(table, next)
  // Goods may be entered and removed again before the server has heard of them.
  const isThere = ({ next }: PushedRow) => {
    const sku = history.skuOf(String(next.skuBusinessId))
    const removed = batchEvidence.softDeletedProductBusinessIds
    return sku?.isDeleted === false && !removed.has(String(sku.productBusinessId))
  }
  if (!rows.some((row) => row.table === 'inventory_checks' && isZeroing(row))) return undefined
  const lines = rows.filter(({ table }) => table === 'inventory_check_details')
  const row = lines.find((line) => !isZeroing(line) || isThere(line))
  return row && { row, fault: NOT_REMOVED }
}

const NOT_REMOVED: Fault = {
  code: SYNC_ERROR_CODES.PERMISSION_DENIED,
  message: 'The products of this stocktake were not removed',
}
