/**
 * Products and customers that a restored server lacks stay on the device of a user who may not enter them: somebody else
 * has them as well. They are sent again whenever others have entered something. Should it be the same, it would be there
 * twice.
 */

import {
  isLWWTable,
  isOpeningFigure,
  namesIn,
  namesOf,
  type StampRange,
  type UnitRow,
} from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { localStorageKey } from '@nozbe/watermelondb/Database/LocalStorage'

/** With their SKUs and opening figures, which the server holds back without a word. */
export function findWithheldUnits<Row extends UnitRow>(
  units: readonly (readonly Row[])[],
  isRefused: (row: Row) => boolean,
  isHeld: (row: Row) => boolean,
): ReadonlySet<readonly Row[]> {
  const names = new Set<string>()
  const isPart = (row: Row) => isHeld(row) && namesIn(row).some((name) => names.has(name))
  const withheld = units.filter((unit) => {
    const isThing = unit.every(({ table }) => isLWWTable(table))
    if (!isThing) {
      return unit.every((row) => isOpeningFigure(row.table, row.record)) && unit.some(isPart)
    }
    if (!unit.some((row) => isRefused(row) || isPart(row))) return false
    for (const name of unit.flatMap(namesOf)) names.add(name)
    return true
  })
  return new Set(withheld)
}

const WITHHELD_RANGES = localStorageKey<readonly StampRange[]>('__corvane_left_ranges')

/** The stamps that they still have. */
export async function readWithheldRanges({
  localStorage,
}: Database): Promise<readonly StampRange[]> {
  return (await localStorage.get(WITHHELD_RANGES)) ?? []
}

export async function writeWithheldRanges(
  { localStorage }: Database,
  ranges: readonly StampRange[],
): Promise<void> {
  if (ranges.length > 0) await localStorage.set(WITHHELD_RANGES, ranges)
  else await localStorage.remove(WITHHELD_RANGES)
}
