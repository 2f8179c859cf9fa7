/**
 * A sale that was made must not be lost, nor stand on a customer that nobody has. So whoever may write a document may
 * also enter what it stands on, even if the right to enter customers or products was taken away meanwhile.
 */

import { groupBy } from '@corvane/shared/records'
import { isLWWTable, namesIn, namesOf, wholeOf } from '@corvane/shared/sync'
import { checkPermission, type PushRights } from '../faults'
import { asSent, type PushedRow } from '../rows/pushedRows'
import type { History } from './history'
import { findChains, findUnitFault, isUnchanged } from './unitFaults'
import { groupUnits, type Unit } from './units'

/** New rows that need no right of their own. */
export function findNeededRows(
  rows: readonly PushedRow[],
  history: History,
  rights: PushRights,
): ReadonlySet<PushedRow> {
  const added = rows.filter(({ operation }) => operation === 'create')
  const things = added.filter(isThing)
  if (things.every((row) => checkPermission(row, rights).ok)) return new Set()

  const documents = rows.filter((row) => !isThing(row) && row.table !== 'operation_logs')
  const sound = groupUnits(documents).filter((unit) => isSound(unit, history, rights))
  const needed = findNamed(things, sound.flat())
  const entered = new Set([...needed].flatMap((row) => namesOf(asSent(row))))
  // SKUs come before what belongs to them.
  for (const row of added.filter((one) => entered.has(wholeOf(asSent(one)) ?? ''))) {
    needed.add(row)
    for (const name of namesOf(asSent(row))) entered.add(name)
  }
  return needed
}

/** A sale names its SKU, which names its product, which names its brand. */
function findNamed(things: readonly PushedRow[], grounds: readonly PushedRow[]): Set<PushedRow> {
  const byName = groupBy(
    things.flatMap((row) => namesOf(asSent(row)).map((name) => ({ name, row }))),
    ({ name }) => name,
  )
  const found = new Set<PushedRow>()
  const follow = (row: PushedRow) => {
    for (const name of namesIn(asSent(row))) {
      for (const named of byName.get(name) ?? []) found.add(named.row)
    }
  }
  grounds.forEach(follow)
  // A set hands out what is added to it meanwhile.
  found.forEach(follow)
  return found
}

function isThing({ table }: PushedRow): boolean {
  return isLWWTable(table)
}

function isSound(unit: Unit, history: History, rights: PushRights): boolean {
  const rows = unit.filter((row) => !isUnchanged(row))
  return rows.length > 0 && !findUnitFault(rows, findChains(rows), { history, rights })
}
