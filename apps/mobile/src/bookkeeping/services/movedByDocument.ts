/** What a document has moved, and what of its goods comes back or leaves again when it is voided. */

import { referenceFamilyOf } from '@corvane/shared/ledger'
import {
  type DocumentHeaderTable,
  getDocumentCancelSideEffectReferenceTypes,
} from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf } from '../../database/models'
import { readPiecesBack, type StockBack, takeBack } from '../../database/queries/stockBack'
import type { BillKey } from '../../database/queries/versionedRows'
import type { RecordOf } from '../../database/recordClass'

export async function readStockBack(
  database: Database,
  headerTable: DocumentHeaderTable,
  bill: BillKey,
): Promise<readonly StockBack[]> {
  const movements = await fetchEffects(database, headerTable, 'stock_movements', bill)
  if (headerTable !== 'inventory_checks') {
    return movements.map((movement) => takeBack(movement, 0 - movement.quantity))
  }
  const pieces = await readPiecesBack(database, bill)
  return [...pieces].flatMap(([movement, back]) => (back === 0 ? [] : takeBack(movement, back)))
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
  return rows.filter(
    ({ referenceType }) =>
      families.has(referenceFamilyOf(referenceType)) && !reversals.includes(referenceType ?? ''),
  )
}
