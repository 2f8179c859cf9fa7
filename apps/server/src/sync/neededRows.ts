/**
 * A sale that was made must not be lost, nor stand on a customer that nobody has. So whoever may write a document may
 * also enter what it stands on, even if the right to enter customers or products was taken away meanwhile.
 */

import { getSyncStrategy } from '@corvane/shared/sync'
import { checkPermission, type PushRights } from './faults'
import type { History } from './history'
import { PART_TABLES } from './productFates'
import type { PushedRow } from './pushedRows'
import { findChains, findUnitFault, isUnchanged } from './unitFaults'
import { groupUnits, standsAlone, type Unit } from './units'

/** The ids of new rows that need no right of their own. */
export function findNeededIds(
  rows: readonly PushedRow[],
  history: History,
  rights: PushRights,
): ReadonlySet<string> {
  const added = rows.filter(({ operation }) => operation === 'create')
  const things = added.filter(isThing)
  if (things.every((row) => checkPermission(row, rights).ok)) return new Set()

  const documents = rows.filter((row) => !isThing(row) && row.table !== 'operation_logs')
  const sound = groupUnits(documents).filter((unit) => isSound(unit, history, rights))
  const needed = findNamed(things, sound.flat())
  const entered = new Set(needed.filter(({ table }) => WITH_PARTS.has(table)).flatMap(namesOf))
  const parts = added.filter((row) => isPart(row) && namesIn(row).some((name) => entered.has(name)))
  return new Set([...needed, ...parts].map(({ id }) => id))
}

/** A sale names its SKU, which names its product, which names its brand. */
function findNamed(
  things: readonly PushedRow[],
  grounds: readonly PushedRow[],
): readonly PushedRow[] {
  const names = new Set(grounds.flatMap(namesIn))
  const isNamed = (row: PushedRow) => namesOf(row).some((name) => names.has(name))
  const found = new Set<PushedRow>()
  for (;;) {
    const next = things.filter((row) => !found.has(row) && isNamed(row))
    if (next.length === 0) return [...found]
    for (const row of next) {
      found.add(row)
      for (const name of namesIn(row)) names.add(name)
    }
  }
}

function isThing({ table }: PushedRow): boolean {
  return getSyncStrategy(table) === 'LWW'
}

const WITH_PARTS: ReadonlySet<string> = new Set(['customers', 'suppliers', 'products'])

const PARTS: ReadonlySet<string> = new Set([...PART_TABLES, 'operation_logs'])

/** What is entered together with a partner or product. */
function isPart({ table, next }: PushedRow): boolean {
  return PARTS.has(table) || standsAlone(String(next.referenceType))
}

function isSound(unit: Unit, history: History, rights: PushRights): boolean {
  const rows = unit.filter((row) => !isUnchanged(row))
  return rows.length > 0 && !findUnitFault(rows, findChains(rows), { history, rights })
}

function namesOf({ next }: PushedRow): readonly unknown[] {
  return next.businessId ? [next.id, next.businessId] : [next.id]
}

function namesIn({ next }: PushedRow): readonly unknown[] {
  return Object.values(next).filter((value) => typeof value === 'string')
}
