/**
 * What somebody had written and could not send: the device was emptied for the next user, or they may not write it any
 * more. It stays in the database file, out of everybody's sight, until somebody of the same business sends it.
 */

import { groupBy, snakeToCamel } from '@corvane/shared/records'
import { isSyncTable, type SyncTableName } from '@corvane/shared/sync'
import type { Database, Model, RawRecord } from '@nozbe/watermelondb'
import { localStorageKey } from '@nozbe/watermelondb/Database/LocalStorage'
import { LASTING_KEY_PREFIX } from '../../../database/objectLayer/setUp'
import { fetchUnsentChanges } from '../../../database/objectLayer/unsentChanges'
import { writeWithProjections } from '../../../database/projections/engine/writeContext'
import { uniqueBy } from '../../../database/projections/unique'
import { fetchInFieldChunks } from '../../../database/queries/chunks'
import { createLogger } from '../../../log/logger'
import { describeWithdrawal } from '../../sync/describeWithdrawal'
import {
  type DbMutationPlan,
  planTakingBack,
  prepareDbMutationPlanOps,
} from '../../sync/mutations/plan'
import { nameWork } from '../../sync/notices/workNames'
import type { DiscardedWork } from '../../sync/withdrawal'

export interface WorkSetAside {
  readonly tenantId: string
  readonly userId: string
  /** Where it was written. Customers and products alone belong to no shop. */
  readonly shopId: string | undefined
  readonly works: readonly DiscardedWork[]
  readonly rows: readonly LeftRow[]
  /** Was written on another device, which may send it as well. */
  readonly isCopy?: boolean
}

interface LeftRow {
  readonly table: SyncTableName
  /** With its state of synchronisation. */
  readonly raw: RawRecord
}

const logger = createLogger('WorkSetAside')
const WORK_SET_ASIDE = localStorageKey<readonly WorkSetAside[]>(`${LASTING_KEY_PREFIX}left-work`)

export async function readWorkSetAside(database: Database): Promise<readonly WorkSetAside[]> {
  return (await database.localStorage.get(WORK_SET_ASIDE)) ?? []
}

/** To be called before the database is emptied. */
export async function setAsideUnsentWork(database: Database, userId: string): Promise<void> {
  const { affectedRecords } = await fetchUnsentChanges(database)
  await setAside(database, affectedRecords, userId)
}

/** What was set aside earlier by the same person, or by an application that died before it was done, joins it. */
export async function setAside(
  database: Database,
  records: readonly Model[],
  userId: string,
  isCopy = false,
): Promise<void> {
  const [first] = records
  if (!first) return
  const work: WorkSetAside = {
    tenantId: String(first._getRaw('tenant_id')),
    userId,
    shopId: findShop(records),
    works: await describe(database, records),
    rows: records.flatMap(({ table, _raw }) =>
      isSyncTable(table) ? { table, raw: { ..._raw } } : [],
    ),
    isCopy,
  }
  const left = await readWorkSetAside(database)
  const joins = (earlier: WorkSetAside) => sharesRows(earlier, work) || sharesAuthor(earlier, work)
  const joined = [work, ...left.filter(joins)]
  const whole: WorkSetAside = {
    ...work,
    shopId: joined.find(({ shopId }) => shopId)?.shopId,
    works: uniqueBy(
      joined.flatMap(({ works }) => works),
      nameWork,
    ),
    rows: uniqueBy(
      joined.flatMap(({ rows }) => rows),
      ({ raw }) => raw.id,
    ),
    isCopy: joined.every((one) => one.isCopy),
  }
  const others = left.filter((earlier) => !joins(earlier))
  await database.localStorage.set(WORK_SET_ASIDE, [...others, whole])
}

/** Makes it unsent work of this device again. The database holds the records of the business by now. */
export async function takeUpWorkSetAside(database: Database, work: WorkSetAside): Promise<void> {
  await writeWithProjections(database, 'left work', async ({ commit }) => {
    const plan = await planTakingUp(database, work)
    await commit(prepareDbMutationPlanOps(plan))
  })
  await forget(database, work)
}

/** True when another device has sent it: it came with a pull, and nobody has to be asked about it. */
export async function forgetReturnedCopy(database: Database, work: WorkSetAside): Promise<boolean> {
  if (!work.isCopy || (await planTakingUp(database, work)).restoreRaws.length > 0) return false
  await forget(database, work)
  return true
}

async function forget(database: Database, work: WorkSetAside): Promise<void> {
  const others = (await readWorkSetAside(database)).filter((other) => !sharesRows(other, work))
  if (others.length > 0) await database.localStorage.set(WORK_SET_ASIDE, others)
  else await database.localStorage.remove(WORK_SET_ASIDE)
}

/** The list is for reading only: work that can't be named is kept all the same. */
function describe(database: Database, records: readonly Model[]) {
  return describeWithdrawal(database, planTakingBack(records)).catch((error: unknown) => {
    logger.error('Left work could not be described', error)
    return []
  })
}

async function planTakingUp(database: Database, { rows }: WorkSetAside): Promise<DbMutationPlan> {
  const tables = [...new Set(rows.map(({ table }) => table))]
  const found = await Promise.all(
    tables.map(async (table) => {
      const raws = rows.filter((row) => row.table === table).map(({ raw }) => raw)
      const ids = raws.map(({ id }) => id)
      const stored = await fetchInFieldChunks(database, table, 'id', ids)
      const records = new Map<string, Model>(stored.map((record) => [record.id, record]))
      return raws.map((raw) => ({ table, raw, record: records.get(raw.id) }))
    }),
  )
  return {
    destroyRecords: [],
    // A new row that is here has come from the server: its answer was lost. A changed one that isn't is gone.
    restoreRaws: found
      .flat()
      .filter(({ raw, record }) => raw._status === 'created' && !record)
      .map(({ table, raw }) => ({ collection: database.get(table), raw })),
    fieldUpdates: found
      .flat()
      .flatMap(({ raw, record }) =>
        raw._status === 'updated' && record ? { record, assignments: changesOf(raw) } : [],
      ),
  }
}

function changesOf(raw: RawRecord) {
  const columns = raw._changed.split(',').filter(Boolean)
  return Object.fromEntries(
    columns.map((column) => [snakeToCamel(column), Reflect.get(raw, column)]),
  )
}

/** Customers and products alone belong to no shop. */
function sharesAuthor(one: WorkSetAside, other: WorkSetAside): boolean {
  const isSameShop = !one.shopId || !other.shopId || one.shopId === other.shopId
  return one.tenantId === other.tenantId && one.userId === other.userId && isSameShop
}

function sharesRows(one: WorkSetAside, other: WorkSetAside): boolean {
  const ids = new Set(one.rows.map(({ raw }) => raw.id))
  return other.rows.some(({ raw }) => ids.has(raw.id))
}

/** The stock of a deleted product goes to 0 in every shop; all else is written in the one where the user works. */
function findShop(records: readonly Model[]): string | undefined {
  const ofShops = records.filter(({ _raw }) => 'shop_id' in _raw && _raw.shop_id)
  const shops = [...groupBy(ofShops, (record) => String(record._getRaw('shop_id')))]
  return shops.sort(([, a], [, b]) => b.length - a.length)[0]?.[0]
}
