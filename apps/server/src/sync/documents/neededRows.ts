/**
 * A sale that was made must not be lost, nor stand on a customer that nobody has. So whoever may write a document may
 * also enter what it stands on, even if the right to enter customers or products was taken away meanwhile.
 */

import { groupBy, snakeToCamel } from '@corvane/shared/records'
import { isLWWTable, PARENT_COLUMN, PARTNERS, REFERENCES, standsAlone } from '@corvane/shared/sync'
import { checkPermission, type PushRights } from '../faults'
import type { PushedRow } from '../rows/pushedRows'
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
  const entered = new Set([...needed].flatMap(namesOf))
  // SKUs come before what belongs to them.
  for (const row of added.filter((one) => entered.has(wholeOf(one)))) {
    needed.add(row)
    for (const name of namesOf(row)) entered.add(name)
  }
  return needed
}

/** A sale names its SKU, which names its product, which names its brand. */
function findNamed(things: readonly PushedRow[], grounds: readonly PushedRow[]): Set<PushedRow> {
  const byName = groupBy(
    things.flatMap((row) => namesOf(row).map((name) => ({ name, row }))),
    ({ name }) => name,
  )
  const found = new Set<PushedRow>()
  const follow = (row: PushedRow) => {
    for (const name of namesIn(row)) {
      for (const named of byName.get(name) ?? []) found.add(named.row)
    }
  }
  grounds.forEach(follow)
  // A set hands out what is added to it meanwhile.
  found.forEach(follow)
  return found
}

/** The partner, product or SKU that a row is entered together with. */
function wholeOf({ table, next }: PushedRow): string {
  switch (table) {
    case 'product_skus':
    case 'product_suppliers':
    case 'product_unit_conversions':
      return nameIn('products', next.productBusinessId)
    case 'product_sku_suppliers':
      return nameIn('product_skus', next.skuBusinessId)
    case 'stock_movements':
      return standsAlone(next) ? nameIn('product_skus', next.skuBusinessId) : ''
    case 'partner_ar_flows':
      return standsAlone(next) ? nameIn(`${next.partnerType}s`, next.partnerId) : ''
    case 'operation_logs':
      return nameIn(`${next.resourceType}s`, next.resourceId)
    default:
      return ''
  }
}

function isThing({ table }: PushedRow): boolean {
  return isLWWTable(table)
}

function isSound(unit: Unit, history: History, rights: PushRights): boolean {
  const rows = unit.filter((row) => !isUnchanged(row))
  return rows.length > 0 && !findUnitFault(rows, findChains(rows), { history, rights })
}

/** Rows of two tables may have the same id. */
function nameIn(table: string, key: unknown): string {
  return `${table}/${key}`
}

function namesOf({ table, next }: PushedRow): readonly string[] {
  return [next.id, next.businessId].filter(Boolean).map((key) => nameIn(table, key))
}

const NAMING_FIELDS = REFERENCES.map(([column, table]) => [snakeToCamel(column), table] as const)
const PARENT_FIELD = snakeToCamel(PARENT_COLUMN)

function namesIn({ table, next }: PushedRow): readonly string[] {
  const partners = PARTNERS.find(([, kind]) => kind === next.partnerType)?.[0]
  const fields = [...NAMING_FIELDS, [PARENT_FIELD, table], ['partnerId', partners]] as const
  return fields.flatMap(([field, named]) =>
    next[field] && named ? nameIn(named, next[field]) : [],
  )
}
