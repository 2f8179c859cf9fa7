/**
 * Partners and products are changed in place, and the device keeps no older values. After a refusal such a
 * row still shows the refused price, so the next pull asks the server for it by name. The list stays in the
 * database until that page is stored.
 */

import { groupBy } from '@corvane/shared/records'
import { isProductAggregateTable, SYNC_PUSH_DENY_TABLES } from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import { localStorageKey } from '@nozbe/watermelondb/Database/LocalStorage'
import { uniqueStrings } from '../../../database/projections/unique'
import { type DbMutationPlan, rewrittenRecords } from './plan'

/** Row ids by table; products, SKUs and supplier prices by their business id. */
export type RefetchList = Readonly<Record<string, readonly string[]>>

const REFETCH_LIST = localStorageKey<RefetchList>('__corvane_refetch')

export async function readRefetchList(database: Database): Promise<RefetchList> {
  return (await database.localStorage.get(REFETCH_LIST)) ?? {}
}

/**
 * To be called in the write that commits the plan, and before it: a row asked for in vain does no harm, one
 * forgotten shows a refused price for ever.
 */
export async function rememberRefetches(database: Database, plan: DbMutationPlan): Promise<void> {
  await addToRefetchList(database, spoiltRecords(plan).map(nameOf))
}

export interface NamedRow {
  readonly table: string
  readonly name: string
}

export async function addToRefetchList(
  database: Database,
  rows: readonly NamedRow[],
): Promise<void> {
  const wanted = rows.filter(({ table }) => !SYNC_PUSH_DENY_TABLES.has(table))
  if (wanted.length === 0) return
  const list = await readRefetchList(database)
  const added = Object.entries(listByTable(wanted)).map(([table, names]) => [
    table,
    uniqueStrings([...(list[table] ?? []), ...names]),
  ])
  await database.localStorage.set(REFETCH_LIST, { ...list, ...Object.fromEntries(added) })
}

export function listByTable(rows: readonly NamedRow[]): RefetchList {
  const tables = [...groupBy(rows, ({ table }) => table)]
  return Object.fromEntries(
    tables.map(([table, ofTable]) => [table, ofTable.map(({ name }) => name)]),
  )
}

/** To be called in the write that stores the answer; what was added in the meantime stays. */
export async function forgetRefetched(database: Database, asked: RefetchList): Promise<void> {
  if (Object.keys(asked).length === 0) return
  const list = await readRefetchList(database)
  const left = Object.entries(list)
    .map(([table, names]) => {
      const answered = new Set(asked[table])
      return [table, names.filter((name) => !answered.has(name))] as const
    })
    .filter(([, names]) => names.length > 0)
  if (left.length === 0) await database.localStorage.remove(REFETCH_LIST)
  else await database.localStorage.set(REFETCH_LIST, Object.fromEntries(left))
}

export function refetchNameOf(
  table: string,
  row: { readonly id?: unknown; readonly business_id?: unknown },
): string {
  return String((isProductAggregateTable(table) && row.business_id) || row.id)
}

/** Rows that would count as the server's without being so. What the plan itself fills in is known. */
function spoiltRecords(plan: DbMutationPlan): readonly Model[] {
  const filled = rewrittenRecords(plan)
  const created = new Set(
    plan.restoreRaws.map(({ collection, raw }) => `${collection.table}:${raw.id}`),
  )
  return [
    ...(plan.syncStatusRestores ?? [])
      .map(({ record }) => record)
      .filter((record) => hasOwnValues(record) && !filled.has(record)),
    ...plan.destroyRecords.filter(
      (record) => record.syncStatus !== 'created' && !created.has(`${record.table}:${record.id}`),
    ),
  ]
}

/** A version that was merely retired holds nothing that the server doesn't have. */
function hasOwnValues({ _raw }: Model): boolean {
  return _raw._changed.split(',').some((column) => column !== '' && column !== 'is_latest')
}

function nameOf({ table, _raw }: Model): NamedRow {
  return { table, name: refetchNameOf(table, _raw) }
}
