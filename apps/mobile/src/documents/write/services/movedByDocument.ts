/** What a document has moved, and what of its goods comes back or leaves again when it is voided. */

import {
  referenceFamilyOf,
  resolveProportionalCost,
  reverseStockMovementType,
  type StockMovementType,
} from '@corvane/shared/ledger'
import {
  type DocumentHeaderTable,
  getDocumentCancelSideEffectReferenceTypes,
} from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf, type StockMovement } from '../../../database/models'
import type { BillKey } from '../../../database/queries/versionedRows'
import type { RecordOf } from '../../../database/recordClass'
import { readPiecesBack } from '../check/recounted'

/** What takes a movement back. */
export interface StockBack {
  /**
   * The original movement, which is being taken back, not the new one.
   */
  readonly movement: StockMovement
  readonly type: StockMovementType
  /** Below 0 when they leave the shop. */
  readonly pieces: number
  /**
   * Null when the original movement has no cost; otherwise not negative, whichever way the goods
   * go.
   */
  readonly totalCost: number | null
}

export async function readStockBack(
  database: Database,
  headerTable: DocumentHeaderTable,
  bill: BillKey,
): Promise<readonly StockBack[]> {
  const movements = await fetchEffects(database, headerTable, 'stock_movements', bill)
  // For anything but a stock check, the whole movement is turned round. Subtracting from 0 rather
  // than negating keeps a quantity of 0 from becoming -0.
  if (headerTable !== 'inventory_checks') {
    return movements.map((movement) => takeBack(movement, 0 - movement.quantity))
  }
  const pieces = await readPiecesBack(database, bill, movements)
  // A check's movement may come back in part, or not at all; those with 0 pieces are left out.
  return [...pieces].flatMap(([movement, back]) => (back === 0 ? [] : takeBack(movement, back)))
}

function takeBack(movement: StockMovement, pieces: number): StockBack {
  const { quantity, totalCost } = movement
  const reversed = reverseStockMovementType(movement.type)
  // A movement of -2 taken back with 2 pieces has the opposite sign and gets the reversed type.
  // When both signs agree, the type is reversed twice, so that it still fits the direction.
  const isOpposite = quantity < 0 !== pieces < 0
  // The `&&` lets a cost of null or 0 through as it is. For 3 pieces at a cost of 90 with 2 coming
  // back, the share is worked out from 90, 3 and 2.
  const [moved, cost] = [Math.abs(quantity), totalCost && Math.abs(totalCost)]
  return {
    movement,
    pieces,
    type: isOpposite ? reversed : reverseStockMovementType(reversed),
    totalCost: cost && resolveProportionalCost(cost, moved, Math.abs(pieces)),
  }
}

type EffectTable = 'stock_movements' | 'partner_ar_flows' | 'receipts' | 'payments'

/** Not what later receipts have settled: those rows have numbers of their own and stay. */
export async function fetchEffects<Table extends EffectTable>(
  database: Database,
  headerTable: DocumentHeaderTable,
  table: Table,
  { tenantId, billNo }: BillKey,
  ownBillNo?: string,
): Promise<readonly RecordOf<Table>[]> {
  // A table without reversal types for this kind of document has nothing to take back, and isn't
  // queried.
  const reversals = getDocumentCancelSideEffectReferenceTypes(headerTable)[table] ?? []
  if (reversals.length === 0) return []
  const families = new Set(reversals.map(referenceFamilyOf))
  const rows = await recordsOf(database, table)
    .query(
      Q.where('tenant_id', tenantId),
      Q.where('reference_no', billNo),
      Q.where('is_deleted', false),
      // Money has an index by its own number alone.
      ...(ownBillNo === undefined ? [] : [Q.where('bill_no', ownBillNo)]),
    )
    .fetch()
  // Rows of the same family as a reversal are the document's effects. Rows that carry a reversal
  // type themselves are left out, or an earlier taking back would be taken back in turn.
  return rows.filter(
    ({ referenceType }) =>
      families.has(referenceFamilyOf(referenceType)) && !reversals.includes(referenceType ?? ''),
  )
}
