/** What a return to a supplier writes: goods that leave, and what the shop owes the less for it. */

import type { PreparedDocument } from '../../../database/queries/documentVersion'
import type { EventStore } from '../eventStore'
import { purchaseReturnDetailEvents, purchaseReturnEvents } from '../events'
import { type Entry, type Partner, prepareSettlement } from '../moneyRows'
import type { OriginalLines } from '../originalLines'
import { type MaterializedItem, orderAmountsOf, prepareCostedLine } from '../submitLine'

export interface PurchaseReturn {
  readonly supplier: Partner
  readonly lines: readonly MaterializedItem[]
  /**
   * Only noted in the header here. The lines of that order come in separately, already read, as
   * originalLines.
   */
  readonly originalOrderId?: string | null | undefined
  readonly originalLines: OriginalLines
  readonly reason?: string | undefined
}

/**
 * Works like prepareExchange with a single list: the header first for its id, then each line's
 * detail and stock movement, and the settlement with the supplier last. Nothing is saved here.
 */
export function preparePurchaseReturn(
  store: EventStore,
  entry: Entry,
  { supplier, lines, originalOrderId, originalLines, reason }: PurchaseReturn,
): PreparedDocument {
  const { database } = store
  // No discount is passed, so the total is that of the lines alone.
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
    const originalLine = originalLines.find(line)
    const { fields, movement } = prepareCostedLine(database, entry, [line, index], {
      type: 'purchase_return',
      referenceType: 'purchase_return',
      originalLine,
    })
    // The reason is given once for the whole return and copied to each line; the header doesn't
    // get it.
    const detail = { ...fields, returnId, reason, originalDetailId: originalLine?.id }
    return [...purchaseReturnDetailEvents.prepareEvent(store, detail), movement]
  })
  // A return of 200 is booked as -200 owed, which lowers the debt to the supplier. Nothing counts
  // as paid, so no payment method is needed.
  const settlement = { referenceType: 'purchase_return', owed: -totalAmount, paid: 0 }
  return [...header, ...goods, ...prepareSettlement(database, entry, supplier, settlement)]
}
