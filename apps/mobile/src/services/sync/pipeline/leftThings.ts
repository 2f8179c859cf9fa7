/**
 * Products and customers that a restored server lacks stay on the device of a user who may not enter them: somebody else
 * has them as well. They are sent again whenever others have entered something. Should it be the same, it would be there
 * twice.
 */

import { isLWWTable, isOpeningFigure, type StampRange, type UnitRow } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { localStorageKey } from '@nozbe/watermelondb/Database/LocalStorage'

/** With their SKUs and opening figures, which the server holds back without a word. */
export function findLeftUnits<Row extends UnitRow>(
  units: readonly (readonly Row[])[],
  isRefused: (row: Row) => boolean,
  isHeld: (row: Row) => boolean,
): ReadonlySet<readonly Row[]> {
  const names = new Set<unknown>()
  const isPart = (row: Row) => isHeld(row) && Object.values(row.record).some((it) => names.has(it))
  const left = units.filter((unit) => {
    const isThing = unit.every(({ table }) => isLWWTable(table))
    if (!isThing) {
      return unit.every((row) => isOpeningFigure(row.table, row.record)) && unit.some(isPart)
    }
    if (!unit.some((row) => isRefused(row) || isPart(row))) return false
    for (const { id, record } of unit) names.add(id).add(record.business_id || id)
    return true
  })
  return new Set(left)
}

const LEFT_RANGES = localStorageKey<readonly StampRange[]>('__corvane_left_ranges')

/** The stamps that they still have. */
export async function readLeftRanges({ localStorage }: Database): Promise<readonly StampRange[]> {
  return (await localStorage.get(LEFT_RANGES)) ?? []
}

export async function writeLeftRanges(
  { localStorage }: Database,
  ranges: readonly StampRange[],
): Promise<void> {
  if (ranges.length > 0) await localStorage.set(LEFT_RANGES, ranges)
  else await localStorage.remove(LEFT_RANGES)
}
