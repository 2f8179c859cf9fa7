/** What a return to a supplier writes: goods that leave, and what the shop owes the less for it. */

import { buildLineCostWriteFields } from '@corvane/shared/ledger'
import type { PreparedDocument } from '../../../database/queries/documentVersion'
import type { EventStore } from '../eventStore'
import { purchaseReturnDetailEvents, purchaseReturnEvents } from '../events'
import { type Entry, type Partner, prepareSettlement } from '../moneyRows'
import type { OriginalLines } from '../originalLines'
import {
  lineFieldsOf,
  type MaterializedItem,
  orderAmountsOf,
  prepareLineMovement,
  pricedFieldsOf,
} from '../submitLine'

export interface PurchaseReturn {
  readonly supplier: Partner
  readonly lines: readonly MaterializedItem[]
  readonly originalOrderId?: string | null | undefined
  readonly originalLines: OriginalLines
  readonly reason?: string | undefined
}

export function preparePurchaseReturn(
  store: EventStore,
  entry: Entry,
  { supplier, lines, originalOrderId, originalLines, reason }: PurchaseReturn,
): PreparedDocument {
  const { database } = store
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
    const originalLine = originalLines.get(line.skuBusinessId)
    const { quantity: baseQty, costPrice: pieceCost } = line
    const cost = buildLineCostWriteFields({ baseQty, pieceCost, originalLine })
    const fields = { ...lineFieldsOf(entry, line, index), ...pricedFieldsOf(line), ...cost }
    return [
      ...purchaseReturnDetailEvents.prepareEvent(store, {
        ...fields,
        returnId,
        reason,
        originalDetailId: originalLine?.id,
      }),
      prepareLineMovement(database, entry, line, {
        type: 'purchase_return',
        referenceType: 'purchase_return',
        totalCost: cost.totalCost,
      }),
    ]
  })
  const settlement = { referenceType: 'purchase_return', owed: -totalAmount, paid: 0 }
  return [...header, ...goods, ...prepareSettlement(database, entry, supplier, settlement)]
}
