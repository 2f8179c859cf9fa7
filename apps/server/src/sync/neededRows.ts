/**
 * A sale that was made must not be lost, nor stand on a customer that nobody has. So whoever may write a document may
 * also enter what it stands on, even if the right to enter customers or products was taken away meanwhile.
 */

import { snakeToCamel } from '@corvane/shared/records'
import { isLWWTable, PARENT_COLUMN, REFERENCES, standsAlone } from '@corvane/shared/sync'
import { checkPermission, type PushRights } from './faults'
import type { History } from './history'
import type { PushedRow } from './pushedRows'
import { findChains, findUnitFault, isUnchanged } from './unitFaults'
import { groupUnits, type Unit } from './units'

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
  const needed = new Set(findNamed(things, sound.flat()))
  const entered = new Set([...needed].flatMap(namesOf))
  // SKUs come before what belongs to them.
  for (const row of added.filter((one) => entered.has(wholeOf(one)))) {
    needed.add(row)
    for (const name of namesOf(row)) entered.add(name)
  }
  return new Set([...needed].map(({ id }) => id))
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

/** The partner, product or SKU that a row is entered together with. */
function wholeOf({ table, next }: PushedRow): unknown {
  switch (table) {
    case 'product_skus':
    case 'product_suppliers':
    case 'product_unit_conversions':
      return next.productBusinessId
    case 'product_sku_suppliers':
      return next.skuBusinessId
    case 'stock_movements':
      return standsAlone(next) ? next.skuBusinessId : undefined
    case 'partner_ar_flows':
      return standsAlone(next) ? next.partnerId : undefined
    case 'operation_logs':
      return next.resourceId
    default:
      return undefined
  }
}

function isThing({ table }: PushedRow): boolean {
  return isLWWTable(table)
}

function isSound(unit: Unit, history: History, rights: PushRights): boolean {
  const rows = unit.filter((row) => !isUnchanged(row))
  return rows.length > 0 && !findUnitFault(rows, findChains(rows), { history, rights })
}

function namesOf({ next }: PushedRow): readonly unknown[] {
  return next.businessId ? [next.id, next.businessId] : [next.id]
}

const NAMING_FIELDS = ['partner_id', PARENT_COLUMN, ...REFERENCES.map(([column]) => column)].map(
  snakeToCamel,
)

function namesIn({ next }: PushedRow): readonly unknown[] {
  return NAMING_FIELDS.map((field) => next[field]).filter(Boolean)
}
