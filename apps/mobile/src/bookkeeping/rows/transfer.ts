/** What a transfer writes: goods leave one shop and enter another. */

import { buildLineCostWriteFields, GOODS_MOVES } from '@corvane/shared/ledger'
import type { PreparedDocument } from '../../database/queries/documentVersion'
import type { EventStore } from '../eventStore'
import { inventoryTransferDetailEvents, inventoryTransferEvents } from '../events'
import type { Entry } from '../moneyRows'
import {
  lineFieldsOf,
  type MaterializedItem,
  orderAmountsOf,
  prepareLineMovement,
} from '../submitLine'

/**
 * The order of the pair matters: the first move takes goods out of the source shop, the second
 * brings them into the target.
 */
const [GOES, COMES] = GOODS_MOVES.inventory_transfer_details

export interface Transfer {
  /** The goods leave the shop of the entry. */
  readonly targetShopId: string
  readonly lines: readonly MaterializedItem[]
}

/**
 * Prepares one header, and for each line a detail row and two movements. No money row is prepared,
 * since a transfer creates no debt and no payment.
 */
export function prepareTransfer(
  store: EventStore,
  entry: Entry,
  { targetShopId, lines }: Transfer,
): PreparedDocument {
  const { database } = store
  const header = inventoryTransferEvents.prepareEvent(store, {
    ...entry,
    billDate: entry.occurredAt,
    sourceShopId: entry.shopId,
    targetShopId,
    status: 'confirmed',
    totalQuantity: orderAmountsOf({ lines }).totalQuantity,
    totalLines: lines.length,
    createdBy: entry.operatedBy,
  })
  const [{ id: transferId }] = header
  const goods = lines.flatMap((line, index) => {
    const { quantity, costPrice: pieceCost } = line
    // The cost is worked out once per line and used for the detail row and both movements, so the
    // value that leaves one shop is the value that enters the other.
    const cost = buildLineCostWriteFields({ baseQty: quantity, pieceCost })
    const fields = { ...lineFieldsOf(entry, line, index), ...cost, quantity, transferId }
    const { totalCost } = cost
    // Only the shop differs from the entry. Without this copy, the goods would arrive in the shop
    // they have just left.
    const target = { ...entry, shopId: targetShopId }
    return [
      ...inventoryTransferDetailEvents.prepareEvent(store, fields),
      prepareLineMovement(database, entry, line, { ...GOES, totalCost }),
      prepareLineMovement(database, target, line, { ...COMES, totalCost }),
    ]
  })
  return [...header, ...goods]
}
