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
  return units
    .map((unit) => ({ unit, turn: turnOf(unit.flatMap((row) => readNew(row) ?? [])) }))
    .sort((a, b) => a.turn - b.turn)
    .map(({ unit }) => unit)
}

/**
 * A sale is voided once no exchange stands on it, and before it is written anew. A correction names the opening entries
 * that were there before it.
 */
function turnOf(rows: readonly WrittenRow[]): number {
  if (rows.some((row) => replacesOrder(row.table, row.record))) return 3
  if (rows.some((row) => isCorrection(row) || isVoid('sales_orders', row))) return 2
  return rows.some((row) => isVoid('sales_exchanges', row)) ? 0 : 1
}

function isVoid(header: string, { table, record }: WrittenRow): boolean {
  return table === header && isTerminalRow(record)
}

function isCorrection({ record }: WrittenRow): boolean {
  const referenceType = readSyncRecordField(record, 'referenceType', 'reference_type')
  return referenceType === OPENING_BALANCE_ADJUSTMENT
}
