/** What a return to a supplier writes: goods that leave, and what the shop owes the less for it. */

import { GOODS_MOVES, SETTLEMENTS } from '@corvane/shared/ledger'
import type { PreparedDocument } from '../../database/queries/documentVersion'
import type { EventStore } from '../eventStore'
import { purchaseReturnDetailEvents, purchaseReturnEvents } from '../events'
import { type Entry, type Partner, prepareSettlements } from '../moneyRows'
import type { OriginalLines } from '../originalLines'
import { type MaterializedItem, orderAmountsOf, prepareCostedLine } from '../submitLine'

export interface PurchaseReturn {
  readonly supplier: Partner
  readonly lines: readonly MaterializedItem[]
  readonly originalOrderId?: string | null | undefined
  readonly originalLines: OriginalLines
  readonly reason?: string | undefined
}

const [RETURNED] = GOODS_MOVES.purchase_return_details

/**
 * Prepares the return as one list, header first. It takes no paid amount, so the return only
 * changes what is owed to the supplier and leaves the cash alone.
 */
export function preparePurchaseReturn(
  store: EventStore,
  entry: Entry,
  { supplier, lines, originalOrderId, originalLines, reason }: PurchaseReturn,
): PreparedDocument {
  const { database } = store
  // Only the two totals are taken over, as a return has neither a discount nor a payment to store.
  const { totalAmount, totalQuantity } = orderAmountsOf({ lines })
  const header = purchaseReturnEvents.prepareEvent(store, {
    ...entry,
    billDate: entry.occurredAt,
    status: 'confirmed',
    supplierId: supplier.id,
    supplierName: supplier.name,
    totalAmount,
    totalQuantity,
    originalOrderId,
    createdBy: entry.operatedBy,
  })
  const [{ id: returnId }] = header
  const goods = lines.flatMap((line, index) => {
    // Looks for the purchase line that this one undoes. When there is none, the line is still
    // returned: costing goes on without an original, and the detail row gets no originalDetailId.
    const originalLine = originalLines.find(line)
    const { fields, movement } = prepareCostedLine(database, entry, [line, index], {
      ...RETURNED,
      originalLine,
    })
    const detail = { ...fields, returnId, reason, originalDetailId: originalLine?.id }
    return [...purchaseReturnDetailEvents.prepareEvent(store, detail), movement]
  })
  // Two pieces and one piece at 50 make 150, and the supplier's balance falls by that much.
  const settlements = SETTLEMENTS.purchase_returns({ totalAmount })
  return [...header, ...goods, ...prepareSettlements(database, entry, supplier, settlements)]
}
