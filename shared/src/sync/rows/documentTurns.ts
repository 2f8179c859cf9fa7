/** In which order documents get into the books where one stands on what has become of another. */

import { OPENING_BALANCE_ADJUSTMENT } from '../../ledger/balances/openingBalance'
import { replacesOrder, type UnitRow } from './documentUnits'
import { readSyncRecordField } from './recordFields'
import { isTerminalRow } from './terminalRow'

type WrittenRow = Pick<UnitRow, 'table' | 'record'>

/** `readNew` answers nothing for rows that only make room for a newer version. */
export function takeTurns<Unit extends readonly unknown[]>(
  units: readonly Unit[],
  readNew: (row: Unit[number]) => WrittenRow | undefined,
): readonly Unit[] {
  const written = units.map((unit) => ({ unit, rows: unit.flatMap((row) => readNew(row) ?? []) }))
  const newSales = new Set(
    written
      .flatMap(({ rows }) => rows.filter(({ table }) => table === 'sales_orders'))
      .map(({ record }) => readSyncRecordField(record, 'id')),
  )
  // Only a sale that is in the books has goods that could come back.
  const isReturn = ({ table, record }: WrittenRow) =>
    table === 'sales_exchanges' &&
    newSales.has(readSyncRecordField(record, 'originalOrderId', 'original_order_id'))
  return written
    .map(({ unit, rows }) => ({ unit, turn: turnOf(rows, isReturn) }))
    .sort((a, b) => a.turn - b.turn)
    .map(({ unit }) => unit)
}

/**
 * A sale is voided once no exchange stands on it, and before it is written anew; a stocktake once those after it are
 * there. A correction names the opening entries that were there before it.
 */
function turnOf(rows: readonly WrittenRow[], isReturn: (row: WrittenRow) => boolean): number {
  const isReturnVoided = rows.some((row) => isVoid('sales_exchanges', row))
  if (rows.some(isReturn) && !isReturnVoided) return 4
  if (rows.some((row) => replacesOrder(row.table, row.record))) return 3
  if (rows.some((row) => isCorrection(row) || VOIDED_LATER.some((table) => isVoid(table, row))))
    return 2
  return isReturnVoided ? 0 : 1
}

const VOIDED_LATER = ['sales_orders', 'inventory_checks']

function isVoid(header: string, { table, record }: WrittenRow): boolean {
  return table === header && isTerminalRow(record)
}

function isCorrection({ record }: WrittenRow): boolean {
  const referenceType = readSyncRecordField(record, 'referenceType', 'reference_type')
  return referenceType === OPENING_BALANCE_ADJUSTMENT
}
