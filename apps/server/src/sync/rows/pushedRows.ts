/** A push as the server reads it: each row beside what is stored of it. */

import {
  getOrderedSyncManifestTables,
  isProductAggregateTable,
  isSyncTable,
  ownValue,
  requiresShopPushGuard,
  type SyncChanges,
  type SyncRecord,
  type SyncTableName,
  type SyncWriteOperation,
  VERSION_COLUMNS,
} from '@corvane/shared/sync'
import type { Sql } from '../../database/database'
import { mapInTurns, pauseAfterMany } from '../pauseAfterMany'
import { type ContentFault, findContentFault } from './contents'
import { blankRow, emptyValue, type Field, fieldsOf, readValue } from './fields'
import { groupByTable } from './store'
import { findOwners, findRows } from './storedRows'

export interface PushedRow {
  readonly table: SyncTableName
  /** The device's id; a product that the server holds under another one is still the same product. */
  readonly id: string
  /** What the row does to the server, whatever the device calls it: an answer may have been lost. */
  readonly operation: SyncWriteOperation
  readonly stored: SyncRecord | undefined
  /** The row as it would be stored. */
  readonly next: SyncRecord
  /** Where it differs from what is stored. */
  readonly changes: readonly string[]
  /** Somebody else has removed what the device has changed. */
  readonly isTooLate: boolean
  /** Tenants as the row and the stored row of its id name them. */
  readonly claimedTenantId: unknown
  readonly ownerTenantId: string | undefined
  readonly contentFault: ContentFault | undefined
}

/** For the rules that devices have, too. */
export function asSent({ table, next: record }: PushedRow) {
  return { table, record }
}

type Values = Readonly<Record<string, unknown>>

export interface SentRow {
  readonly table: SyncTableName
  readonly id: string
  /** Each as its column holds it; undefined for those that the device didn't send. */
  readonly values: Values
  readonly isNew: boolean
  readonly isRemoval: boolean
  /** The columns that the device has changed since the row was created or last sent, joined by commas. */
  readonly changed: string | undefined
  readonly unreadable: string | undefined
  /** What becomes of a new row if the server doesn't have it yet. */
  readonly asNew: PushedRow | undefined
}

/**
 * All that can be read without the database, in the order of the tables; within one, what makes room for others comes
 * first. Others are served between the rows of a large push, while they would wait for the end of a transaction.
 */
export async function readSentRows(
  tenantId: string,
  changes: SyncChanges,
): Promise<readonly SentRow[]> {
  const rows: (readonly SentRow[])[] = []
  for (const table of getOrderedSyncManifestTables().filter(isSyncTable)) {
    const read = await mapInTurns(readTable(table, changes), (row) =>
      row.isNew ? { ...row, asNew: compare(row, tenantId, NOTHING_STORED) } : row,
    )
    // The database takes each row once.
    const own = new Map(read.map((row) => [row.id, row]))
    rows.push(dropOlderVersions(table, [...own.values()]))
  }
  return rows.flat()
}

const NOTHING_STORED = { stored: undefined, ownerTenantId: undefined }

/** Of several pushes. */
export async function readPushedRows(
  sql: Sql,
  tenantId: string,
  sentOfEach: readonly (readonly SentRow[])[],
): Promise<readonly (readonly PushedRow[])[]> {
  const sent = groupByTable(sentOfEach.flat())
  await pauseAfterMany(sentOfEach.flat())
  const ids = new Map([...sent].map(([table, rows]) => [table, rows.map(({ id }) => id)]))
  const owners = groupByTable(await findOwners(sql, ids))
  const pushed = new Map<SentRow, PushedRow>()
  for (const [table, rows] of sent) {
    const ofTable = new Map(owners.get(table)?.map((owner) => [owner.id, owner.tenantId]))
    const paired = await pairWithStored(sql, tenantId, table, rows, ofTable)
    await pauseAfterMany(rows)
    for (const [place, row] of rows.entries()) {
      const own = paired[place]
      if (own) pushed.set(row, own)
    }
  }
  return sentOfEach.map((own) => own.flatMap((row) => pushed.get(row) ?? []))
}

function* readTable(table: SyncTableName, changes: SyncChanges): Generator<SentRow> {
  const { created, updated, deleted } = ownValue(changes, table) ?? NO_CHANGES
  for (const id of deleted) yield removalOf(table, id)
  for (const record of updated) yield readSentRow(table, record, { isNew: false })
  for (const record of created) yield readSentRow(table, record, { isNew: true })
}

/** Older devices keep every version of a product as a row of its own. The server has one, which the newest replaces. */
function dropOlderVersions(table: SyncTableName, rows: readonly SentRow[]): readonly SentRow[] {
  if (!isProductAggregateTable(table)) return rows
  const newest = new Map<unknown, SentRow>()
  for (const row of rows) {
    const key = row.values.businessId || row.id
    const other = newest.get(key)
    if (!other || Number(row.values.sequence) >= Number(other.values.sequence)) newest.set(key, row)
  }
  return [...newest.values()]
}

const NO_CHANGES = { created: [], updated: [], deleted: [] }

function removalOf(table: SyncTableName, id: string): SentRow {
  const values = { isDeleted: true }
  return {
    table,
    id,
    values,
    isNew: false,
    isRemoval: true,
    changed: undefined,
    unreadable: undefined,
    asNew: undefined,
  }
}

/** A field may come under its own name or its column's: everything after this sees one of them. */
function readSentRow(
  table: SyncTableName,
  record: SyncRecord,
  { isNew }: Pick<SentRow, 'isNew'>,
): SentRow {
  const values = blankRow(table)
  let unreadable: string | undefined
  for (const field of fieldsOf(table)) {
    const { name } = field
    // Null is a value: somebody emptied the field.
    const sent = ownValue(record, Object.hasOwn(record, name) ? name : field.column)
    if (sent === undefined) continue
    const value = readValue(field, sent)
    if (value === undefined) unreadable ??= name
    values[name] = value ?? null
  }
  const changed = ownValue(record, '_changed')
  return {
    table,
    id: record.id,
    values,
    isNew,
    isRemoval: false,
    changed: typeof changed === 'string' ? changed : undefined,
    unreadable,
    asNew: undefined,
  }
}

async function pairWithStored(
  sql: Sql,
  tenantId: string,
  table: SyncTableName,
  sent: readonly SentRow[],
  owners: ReadonlyMap<string, string>,
): Promise<readonly PushedRow[]> {
  const stored = await findRows(sql, table, tenantId, 'id', owners.keys())
  const byId = new Map(stored.map((row) => [row.id, row]))
  const heads = await findProductHeads(sql, tenantId, table, sent)
  return mapInTurns(sent, (row) => {
    const ownerTenantId = owners.get(row.id)
    const stored = byId.get(row.id) ?? heads.get(String(row.values.businessId))
    const isNew = !ownerTenantId && !stored
    return (isNew && row.asNew) || compare(row, tenantId, { ownerTenantId, stored })
  })
}

/** Products, SKUs and supplier prices have one row for each business id, whichever device wrote it first. */
async function findProductHeads(
  sql: Sql,
  tenantId: string,
  table: SyncTableName,
  sent: readonly SentRow[],
): Promise<ReadonlyMap<string, SyncRecord>> {
  if (!isProductAggregateTable(table)) return new Map()
  const businessIds = sent.map(({ values }) => String(values.businessId ?? ''))
  const heads = await findRows(sql, table, tenantId, 'business_id', businessIds)
  return new Map(heads.map((row) => [String(row.businessId), row]))
}

function compare(
  sent: SentRow,
  tenantId: string,
  { stored, ownerTenantId }: Pick<PushedRow, 'stored' | 'ownerTenantId'>,
): PushedRow {
  const { table, id, values, unreadable } = sent
  const fields = fieldsOf(table)
  const changed = stored && readChangedColumns(sent, stored)
  const next: Record<string, unknown> & { id: string } = {
    ...blankRow(table),
    id: stored?.id ?? id,
  }
  for (const field of fields) {
    const { name } = field
    if (name === 'id') continue
    const isTaken =
      values[name] !== undefined && (!stored || mayChange(table, field, stored, changed))
    next[name] = (isTaken ? values[name] : stored?.[name]) ?? emptyValue(field)
  }
  if (!stored && 'tenantId' in next) next.tenantId = tenantId
  const operation = operationOf(sent, stored)
  const changes = fields
    .filter((field) => readComparable(field, next) !== readComparable(field, stored))
    .map(({ name }) => name)
  const isChecked = operation !== 'delete' && changes.length > 0
  return {
    table,
    id,
    operation,
    stored,
    next,
    changes,
    isTooLate: stored?.isDeleted === true && isOtherwise(sent, next, changed),
    claimedTenantId: values.tenantId,
    ownerTenantId,
    contentFault: isChecked ? findContentFault(table, next, unreadable) : undefined,
  }
}

/** Whether something that was changed isn't stored. Whoever has removed the row, too, doesn't miss it. */
function isOtherwise(
  { table, values }: SentRow,
  next: SyncRecord,
  changed: ReadonlySet<string> | undefined,
): boolean {
  if (!changed || changed.has('is_deleted') || changed.has('deleted_at')) return false
  return fieldsOf(table).some(
    (field) =>
      changed.has(field.column) &&
      !VERSION_COLUMNS.includes(field.column) &&
      readComparable(field, values) !== readComparable(field, next),
  )
}

/** An empty text says no more than none. */
function readComparable(field: Field, row: Values | undefined): unknown {
  const value = row?.[field.name] ?? emptyValue(field)
  return value === '' ? null : value
}

function operationOf({ isRemoval }: SentRow, stored: SyncRecord | undefined): SyncWriteOperation {
  if (isRemoval) return 'delete'
  return stored ? 'update' : 'create'
}

const FIXED_FIELDS: ReadonlySet<string> = new Set([
  'tenantId',
  'businessId',
  'createdAt',
  'lastModified',
])

/** More than any table has. A list of millions would stop the server for seconds. */
const MOST_COLUMNS = 500

/** Nothing when it may be any of them. */
function readChangedColumns(
  { id, isNew, changed }: SentRow,
  stored: SyncRecord,
): ReadonlySet<string> | undefined {
  // An older device's new version of a product comes as a row of its own.
  const isOther = isNew && id !== stored.id
  return changed === undefined || isOther ? undefined : new Set(changed.split(',', MOST_COLUMNS))
}

function mayChange(
  table: SyncTableName,
  { name, column }: Field,
  stored: SyncRecord,
  changed: ReadonlySet<string> | undefined,
): boolean {
  if (FIXED_FIELDS.has(name)) return false
  if (name === 'shopId' && requiresShopPushGuard(table)) return false
  // A parked sale is off the list, and another device has sold it, too.
  const isSoldAgain = table === 'sales_drafts' && name === 'summaryJson'
  if (stored.isDeleted !== true || isSoldAgain) return !changed || changed.has(column)
  // Only a device that means to bring a deleted row back does; it has then written the row anew.
  return changed?.has('is_deleted') === true
}
