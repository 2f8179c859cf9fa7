/** What a stocktake writes: what was counted, and for each difference the pieces that came to light or are lost. */

import { generateId } from '@corvane/shared/catalog'
import {
  countedMove,
  resolveTotalCostFromPiece,
  resolveWriteBoundaryTotalCost,
} from '@corvane/shared/ledger'
import { buildDetailEventBase } from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import { calculateInventoryCheckSummary } from '../../cart/policies/inventoryCheck'
import type { InventoryCheck } from '../../database/models'
import type { PreparedDocument } from '../../database/queries/documentVersion'
import {
  buildPackDetailFields,
  type PackFieldSource,
  prepareStockMovementOp,
} from '../../database/stockMovement'
import type { EventStore } from '../eventStore'
import { inventoryCheckDetailEvents, inventoryCheckEvents } from '../events'
import type { DocumentLineSnapshot } from '../lineSnapshots'
import type { MaterializedItem } from '../submitLine'

/**
 * What is missing here counts as 0 once normalizeCount has read it.
 */
interface CountedQuantities {
  readonly bookQuantity?: number | null | undefined
  readonly actualQuantity?: number | null | undefined
  /** For a piece, as it was entered with the count. */
  readonly costPrice?: number | null | undefined
}

export interface InventoryCheckSubmitDetail extends CountedQuantities, PackFieldSource {
  readonly skuBusinessId: string
  readonly lineBusinessId?: string | undefined
}

/**
 * The date may come in any form that Date accepts; it is converted where it is written.
 */
export interface InventoryCheckHeader {
  readonly shopId: string
  readonly billNo: string
  readonly checkDate: Date | number | string
  readonly operatedBy: string
  readonly remark?: string | null | undefined
}

export interface InventoryCheckToWrite {
  readonly database: Database
  readonly eventStore: EventStore
  readonly tenantId: string
  readonly header: InventoryCheckHeader
  readonly details: readonly InventoryCheckSubmitDetail[]
  /**
   * Needs an entry for each SKU in details, or preparing throws.
   */
  readonly snapshotBySkuBusinessId: ReadonlyMap<string, DocumentLineSnapshot>
  /** What a piece costs now, by SKU. */
  readonly costMap: ReadonlyMap<string, number>
}

export interface PreparedInventoryCheck {
  /**
   * The stocktake itself comes first, then the records of each detail in the order given.
   */
  readonly ops: PreparedDocument
  readonly check: InventoryCheck
  readonly billNo: string
}

/**
 * A SKU whose count agrees with the book needs no line, unless others differ and the book has it from an earlier
 * stocktake: should that be voided, this count still holds.
 */
export function buildInventoryCheckSubmitDetailsFromMaterialized(
  lines: readonly MaterializedItem[],
  correctedSkus: ReadonlySet<string> = new Set(),
): readonly InventoryCheckSubmitDetail[] {
  // Gathered over all lines first, since whether an agreeing line is kept depends on the others.
  const differing = new Set(lines.filter(differsFromBook).map((line) => line.skuBusinessId))
  // Earlier corrections alone are no reason to write. The empty list must not go on to
  // prepareInventoryCheckOps, which throws on it.
  if (differing.size === 0) return []
  return lines.flatMap((line) => {
    const { skuBusinessId, quantity: actualQuantity, unitPrice: costPrice } = line
    const bookQuantity = bookQuantityOf(line)
    // Say red was counted 4 against 5, and blue 2 against 2 with an earlier correction: both are
    // written, blue with 2 as book and as actual quantity. Without that correction only red is.
    const isConfirmed = correctedSkus.has(skuBusinessId) && !differing.has(skuBusinessId)
    if (!differsFromBook(line) && !isConfirmed) return []
    const pack = buildPackDetailFields(line)
    return [{ skuBusinessId, bookQuantity, actualQuantity, costPrice, ...pack }]
  })
}

function bookQuantityOf({ bookQuantitySnapshot, inventory }: MaterializedItem): number {
  // The figure from the time of the count goes first, even when it is 0; the present stock is used
  // just where no snapshot was taken.
  return bookQuantitySnapshot ?? inventory ?? 0
}

function differsFromBook(line: MaterializedItem): boolean {
  return line.quantity !== bookQuantityOf(line)
}

/**
 * Uses the same normalizing and the same difference as the lines, so that the quantities in the
 * header add up to those of its details.
 */
export function calculateInventoryCheckPersistedSummary(details: readonly CountedQuantities[]) {
  return calculateInventoryCheckSummary(
    details.map(normalizeCount).map((counted) => {
      const { bookQuantity: bookQuantitySnapshot, actualQuantity, costPrice } = counted
      const diffQuantity = differenceOf(counted)
      const diffAmount = resolveTotalCostFromPiece(costPrice, diffQuantity)
      return { bookQuantitySnapshot, actualQuantity, diffQuantity, diffAmount }
    }),
  )
}

export function prepareInventoryCheckOps(input: InventoryCheckToWrite): PreparedInventoryCheck {
  const { eventStore, tenantId, header, details } = input
  // Both checks come before the first event is prepared, so bad input leaves nothing half made.
  if (details.length === 0) fail('details must not be empty')
  if (details.some(({ skuBusinessId }) => !skuBusinessId)) fail('detail.skuBusinessId is required')
  const summary = calculateInventoryCheckPersistedSummary(details)
  // The header is spread first so that the fields after it win: checkDate, perhaps a string or
  // number, is replaced by a Date. The stocktake is confirmed and completed at once, by the one
  // who operated it.
  const [check] = inventoryCheckEvents.prepareEvent(eventStore, {
    ...header,
    tenantId,
    checkDate: new Date(header.checkDate),
    status: 'confirmed',
    totalQuantity: summary.totalActualQuantity,
    diffQuantity: summary.totalDiffQuantity,
    diffAmount: summary.totalDiffAmount,
    createdBy: header.operatedBy,
    completedAt: new Date(),
    completedBy: header.operatedBy,
  })
  // Runs after the stocktake is prepared because each line carries its id. A detail yields its own
  // records and, if it differs, a movement.
  const lines = details.flatMap((detail, index) => prepareLine(input, check, detail, index))
  return { ops: [check, ...lines], check, billNo: header.billNo }
}

/**
 * Prepares what one detail leaves behind, with index giving its place in the document.
 */
function prepareLine(
  {
    database,
    eventStore,
    tenantId,
    header,
    snapshotBySkuBusinessId,
    costMap,
  }: InventoryCheckToWrite,
  { id: checkId }: InventoryCheck,
  detail: InventoryCheckSubmitDetail,
  index: number,
): readonly Model[] {
  const { skuBusinessId } = detail
  // Throws rather than writing a line that lacks the snapshot's fields.
  const snapshot =
    snapshotBySkuBusinessId.get(skuBusinessId) ??
    fail(`Missing document snapshot for skuBusinessId ${skuBusinessId}`)
  const { shopId, billNo, operatedBy, remark } = header
  const counted = normalizeCount(detail)
  // A SKU without a known cost is valued at 0.
  const pieceCost = costMap.get(skuBusinessId) ?? 0
  const pack = buildPackDetailFields(detail)
  // The order of the fields matters: costPrice has to follow the spread counts to replace theirs.
  // An entered cost above 0 is kept; with 0 entered and a piece cost of 12, the line gets 12. A
  // detail without a line id of its own receives a new one.
  const line = inventoryCheckDetailEvents.prepareEvent(eventStore, {
    ...counted,
    ...snapshot,
    ...pack,
    ...buildDetailEventBase(index),
    costPrice: counted.costPrice > 0 ? counted.costPrice : pieceCost,
    tenantId,
    shopId,
    billNo,
    checkId,
    lineBusinessId: detail.lineBusinessId || generateId(),
    remark,
  })
  const difference = differenceOf(counted)
  // A line that merely confirms an earlier stocktake is recorded, but moves no stock.
  if (difference === 0) return line
  // The quantity is signed: 4 counted against 5 in the book moves -1. It is valued at the cost
  // from costMap, not the one entered with the count, and is dated to the stocktake, not to the
  // moment of writing. The bill number links it to its document.
  const movement = prepareStockMovementOp(database, {
    ...pack,
    tenantId,
    shopId,
    skuBusinessId,
    sku: snapshot.sku,
    ...countedMove(difference),
    quantity: difference,
    totalCost: resolveWriteBoundaryTotalCost({ baseQty: difference, pieceCost }),
    referenceNo: billNo,
    operatedBy,
    remark,
    occurredAt: new Date(header.checkDate),
  })
  return [...line, movement]
}

/**
 * Shared by the header's sums and the lines, so that a missing figure is 0 in both.
 */
function normalizeCount({ bookQuantity, actualQuantity, costPrice }: CountedQuantities) {
  return {
    bookQuantity: bookQuantity ?? 0,
    actualQuantity: actualQuantity ?? 0,
    costPrice: costPrice ?? 0,
  }
}

function differenceOf({ actualQuantity, bookQuantity }: ReturnType<typeof normalizeCount>): number {
  // Above 0 pieces came to light, below 0 they are lost.
  return actualQuantity - bookQuantity
}

/**
 * Returning never lets it stand behind ?? as an expression, after which the snapshot's type no
 * longer includes undefined.
 */
function fail(reason: string): never {
  throw new Error(`[prepareInventoryCheckOps] ${reason}`)
}
