/**
 * After yesterday's backup was put back, the server lacks what it had stored since then. Whoever has seen that sends it
 * again. Here the rows stay as they are: what this user may not write comes from somebody else's device.
 */

import { groupBy } from '@corvane/shared/records'
import {
  groupDocumentUnits,
  isDeleteInducedInventoryZeroingWrite,
  isEventSourcedTable,
  isLWWTable,
  isProductAggregateTable,
  listRowIds,
  readDocumentNumbers,
  readSyncRecordField,
  type StampRange,
  SYNC_BATCH_SIZE,
  SYNC_PUSH_DENY_TABLES,
  type SyncChanges,
  type SyncPushAnswer,
  type SyncRecord,
  sendInParts,
} from '@corvane/shared/sync'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { createLogger } from '../../../log/logger'
import { isApiClientError } from '../../network/apiError'
import {
  addToRefetchList,
  type RefetchList,
  readRefetchList,
  refetchNameOf,
} from '../mutations/refetchList'
import { runSyncMutationWrite } from '../mutations/writer'
import type { SyncRun } from '../syncRun'
import { IS_FOR_OTHERS } from './forbiddenRows'
import { findWithheldUnits, readWithheldRanges, writeWithheldRanges } from './withheldThings'

const log = createLogger('LostRows')

interface LostRow {
  readonly table: string
  readonly id: string
  readonly record: SyncRecord
  readonly model: Model
}

/** Answers the latest stamp that the device has seen since the pull; 0 when there was nothing to send. */
export async function sendLostRows(
  run: SyncRun,
  lost: StampRange | null | undefined,
  lastPulledAt: number,
): Promise<number> {
  const { database } = run
  const ranges = [...(await readWithheldRanges(database)), ...(lost ? [lost] : [])]
  if (ranges.length === 0) return 0
  // Where the clock is behind, a pull that broke off may have left rows that are later than any of this server.
  const later = lost ? [{ after: lastPulledAt, until: Number.MAX_SAFE_INTEGER }] : []
  const givenWay = lost ? await readRefetchList(database) : null
  const rows = await fetchLostRows(database, [...ranges, ...later], givenWay)
  if (rows.length > 0)
    log.warn('The server has lost rows, which are sent again', { count: rows.length })
  const isThing = ({ table }: LostRow) => isLWWTable(table)
  const documents = groupDocumentUnits(rows.filter((row) => !isThing(row)))
  // A product is removed together with its stock in all shops.
  const isZeroing = (unit: readonly LostRow[]) =>
    unit.some(({ table, record }) => isDeleteInducedInventoryZeroingWrite(table, record))
  const things = [...rows.filter(isThing).map((thing) => [thing]), ...documents.filter(isZeroing)]
  // Rights are those in the shop of a document. What is new there goes with the first that names it.
  const shops = groupBy(
    documents.filter((unit) => !isZeroing(unit)),
    readShop,
  )
  const restored: Restored = { rows: new Set(), lastStamp: lastPulledAt, isWhole: true }
  let areThingsSent = false
  for (const [shopId, own] of shops) {
    // Sent twice, a pack would come back that went with its product the first time.
    const left = things.filter((thing) => !thing.some((row) => restored.rows.has(row)))
    const units = [...left, ...own]
    const isOpen = await sendAnew(run, { units, shopId, restored })
    areThingsSent ||= isOpen
  }
  if (things.length > 0 && !areThingsSent) {
    await sendAnew(run, { units: things, restored })
  }
  await restamp(database, [...restored.rows], restored.lastStamp)
  const areAllBack = restored.isWhole && things.flat().every((thing) => restored.rows.has(thing))
  await writeWithheldRanges(database, areAllBack ? [] : ranges)
  return restored.lastStamp
}

/** What the server has again. */
interface Restored {
  readonly rows: Set<LostRow>
  /** A server that was put back once more doesn't know it, and takes nothing. */
  lastStamp: number
  /** False when it took nothing: the next pull tells again what it lacks. */
  isWhole: boolean
}

interface ShopRows {
  readonly units: readonly (readonly LostRow[])[]
  readonly shopId?: string
  readonly restored: Restored
}

/** False when the user doesn't work in that shop any more. */
async function sendAnew(run: SyncRun, { units, shopId, restored }: ShopRows): Promise<boolean> {
  const { database, api, session, guard } = run
  const schemaVersion = database.schema.version
  try {
    const left = await sendInParts(changesOf(units.flat()), SYNC_BATCH_SIZE, async (changes) => {
      guard()
      const request = { schemaVersion, lastPulledAt: restored.lastStamp, changes }
      const answer = await api.push(request, { ...session, shopId })
      await settle(run, units, answer)
      for (const row of findStored(units.flat(), changes, answer)) restored.rows.add(row)
      restored.lastStamp = Math.max(restored.lastStamp, answer.lastStamp)
      restored.isWhole &&= answer.lastStamp > 0
      return answer
    })
    const leftIds = new Set(Object.values(listRowIds(left)).flat())
    const unsent = units.flat().filter(({ id }) => leftIds.has(id))
    await markUnsent(database, unsent.map(asNew))
    return true
  } catch (error) {
    const isOtherShop = shopId && isApiClientError(error) && error.code === 'AUTH_UNAUTHORIZED'
    if (!isOtherShop) throw error
    const own = units.filter((unit) => isWrittenBy(run.userId, unit)).flat()
    await markUnsent(database, own.map(asNew))
    return false
  }
}

/**
 * What the server can't store as things are now counts as never sent, and the next push settles it: somebody may have
 * entered the same since. Changes of customers and products that are refused give way to what the server has, as do new
 * purchase prices, packs, and the notes of who has changed what.
 */
async function settle(
  { database }: SyncRun,
  units: ShopRows['units'],
  { conflicts, heldIds, missingIds }: SyncPushAnswer,
): Promise<void> {
  const refusals = new Map(
    conflicts.flatMap((conflict) =>
      conflict.type === 'rejected_mutation'
        ? [[keyOf({ table: conflict.table, id: conflict.recordId }), conflict.code]]
        : [],
    ),
  )
  const [heldKeys, missingKeys] = [listKeys(heldIds), listKeys(missingIds)]
  const codeOf = (row: LostRow) => refusals.get(keyOf(row))
  const isMissing = (row: LostRow) => missingKeys.has(keyOf(row))
  const givesWay = (row: LostRow) =>
    codeOf(row) !== undefined && (isAddition(row) || (isChange(row) && !isMissing(row)))
  // Documents wait in any case: they may be nowhere else, and their authors may give them up.
  const withheld = findWithheldUnits(
    units,
    (row) => IS_FOR_OTHERS.has(codeOf(row) ?? ''),
    (row) => heldKeys.has(keyOf(row)),
  )
  const sentAgain = units.filter((unit) => !withheld.has(unit)).flat()
  const held = sentAgain.filter((row) => heldKeys.has(keyOf(row)) && !givesWay(row))
  const lacking = held.filter(isMissing)
  await markUnsent(database, [
    ...lacking.map(asNew),
    ...held.filter((row) => !isMissing(row) && isLWWTable(row.table)),
    ...findReplaced(sentAgain, lacking).map(asRetired),
  ])
  const names = units
    .flat()
    .filter(givesWay)
    .map(({ table, record }) => ({ table, name: refetchNameOf(table, record) }))
  await runSyncMutationWrite(database, () => addToRefetchList(database, names))
}

function findStored(
  rows: readonly LostRow[],
  sent: SyncChanges,
  { heldIds }: SyncPushAnswer,
): readonly LostRow[] {
  const [sentKeys, heldKeys] = [listKeys(listRowIds(sent)), listKeys(heldIds)]
  return rows.filter((row) => sentKeys.has(keyOf(row)) && !heldKeys.has(keyOf(row)))
}

function listKeys(idsByTable: SyncPushAnswer['heldIds']): ReadonlySet<string> {
  const tables = Object.entries(idsByTable)
  return new Set(tables.flatMap(([table, ids]) => ids.map((id) => keyOf({ table, id }))))
}

function keyOf({ table, id }: Pick<LostRow, 'table' | 'id'>): string {
  return `${table}/${id}`
}

/**
 * The server may be put back once more, to a time between the old stamps and the new ones. Those are new also where
 * another device was faster.
 */
function restamp(database: Database, rows: readonly LostRow[], stamp: number): Promise<void> {
  return runSyncMutationWrite(database, async () => {
    const present = rows.filter(({ model }) => model.syncStatus !== 'deleted')
    await database.batch(
      present.map(({ model }) =>
        model.prepareUpdate(({ _raw }) => {
          Object.assign(_raw, { last_modified: stamp })
        }),
      ),
    )
  })
}

/** Only what the server doesn't have can join what it has. It may have been entered long before it was sent. */
function asNew(row: LostRow): LostRow {
  return { ...row, record: { ...row.record, _status: 'created' } }
}

/** The versions that the server has in force. Should the next ones be refused, they are so here as well. */
function findReplaced(rows: readonly LostRow[], next: readonly LostRow[]): readonly LostRow[] {
  const replaced = new Set(next.map(({ record }) => record.prev_event_id).filter(Boolean))
  const known = new Set(next)
  return rows.filter(
    (row) => isEventSourcedTable(row.table) && replaced.has(row.record.event_id) && !known.has(row),
  )
}

function asRetired(row: LostRow): LostRow {
  return { ...row, record: { ...row.record, _status: 'updated', _changed: 'is_latest' } }
}

/** Documents and money alone say who has written them. */
function isWrittenBy(userId: string, unit: readonly LostRow[]): boolean {
  return unit.some(({ record }) => readSyncRecordField(record, 'operated_by') === userId)
}

function markUnsent(database: Database, rows: readonly LostRow[]): Promise<void> {
  return runSyncMutationWrite(database, () =>
    database.batch(
      rows.map(({ model, record: { _status, _changed } }) =>
        model.prepareUpdate(({ _raw }) => {
          Object.assign(_raw, { _status, _changed })
        }),
      ),
    ),
  )
}

/**
 * What was changed here since has this device's time, also when it has just given way to what others have entered. It may
 * be lost as well, and other rows stand on it.
 */
function mayBeLost(table: string, givenWay: RefetchList): readonly (Q.Where | Q.And)[] {
  const name = isProductAggregateTable(table) ? 'business_id' : 'id'
  return [
    Q.where('_status', 'updated'),
    Q.and(Q.where('_status', 'synced'), Q.where(name, Q.oneOf([...(givenWay[table] ?? [])]))),
  ]
}

async function fetchLostRows(
  database: Database,
  ranges: readonly StampRange[],
  givenWay: RefetchList | null,
): Promise<readonly LostRow[]> {
  const tables = Object.entries(database.schema.tables).filter(
    ([table, { columns }]) => !SYNC_PUSH_DENY_TABLES.has(table) && 'last_modified' in columns,
  )
  const isLost = ranges.map(({ after, until }) =>
    Q.and(
      Q.where('_status', 'synced'),
      Q.where('last_modified', Q.gt(after)),
      Q.where('last_modified', Q.lte(until)),
    ),
  )
  const rows = await Promise.all(
    tables.map(async ([table, { columns }]) => {
      const models = await database
        .get(table)
        .query(Q.or(...isLost, ...(givenWay ? mayBeLost(table, givenWay) : [])))
        .fetch()
      const changed = isLWWTable(table) ? Object.keys(columns).join() : ''
      return models.map((model) => {
        return { table, id: model.id, model, record: readLostState(model, changed) }
      })
    }),
  )
  return rows.flat()
}

/** A document is only ever added to; the server may have an older state of everything else. */
function readLostState({ table, syncStatus, _raw }: Model, changed: string): SyncRecord {
  const state = { _status: changed ? 'updated' : 'created', _changed: changed }
  // The version that follows it is yet to be sent.
  const wasInForce = isEventSourcedTable(table) && syncStatus === 'updated'
  return { ..._raw, ...state, ...(wasInForce && { is_latest: true }) }
}

/** Others may have entered it anew. Nothing names its row, so it can go until somebody sends it again. */
function isAddition({ table, record }: LostRow): boolean {
  if (table === 'operation_logs') return readDocumentNumbers(table, record).length === 0
  return PRICES_AND_PACKS.has(table)
}

const PRICES_AND_PACKS: ReadonlySet<string> = new Set([
  'product_suppliers',
  'product_sku_suppliers',
  'product_unit_conversions',
])

function isChange({ record }: LostRow): boolean {
  return record._status === 'updated'
}

function changesOf(rows: readonly LostRow[]): SyncChanges {
  return Object.fromEntries(
    [...groupBy(rows, ({ table }) => table)].map(([table, own]) => {
      const recordsOf = (areChanges: boolean) =>
        own.filter((row) => isChange(row) === areChanges).map(({ record }) => record)
      return [table, { created: recordsOf(false), updated: recordsOf(true), deleted: [] }]
    }),
  )
}

/** A transfer moves goods of two shops, and was written in one. */
function readShop(unit: readonly LostRow[]): string {
  const row = unit.find(({ table }) => isEventSourcedTable(table)) ?? unit[0]
  return readSyncRecordField(row?.record, 'shop_id')
}
