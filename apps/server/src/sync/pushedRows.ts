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
} from '@corvane/shared/sync'
import type { Sql } from '../database/database'
import { emptyValue, type Field, fieldsOf, readValue } from './fields'
import { pauseAfterMany } from './pauseAfterMany'
import { findOwners, findRows } from './rows'
import { groupByTable } from './store'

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
  /** Tenants as the row and the stored row of its id name them. */
  readonly claimedTenantId: unknown
  readonly ownerTenantId: string | undefined
  /** A field whose value its column can't hold. */
  readonly unreadable: string | undefined
}

type Values = Readonly<Record<string, unknown>>

interface SentRow {
  readonly table: SyncTableName
  readonly id: string
  /** Only the fields that the device sent, each as its column holds it. */
  readonly values: Values
  readonly isNew: boolean
  readonly isRemoval: boolean
  /** The columns that the device has changed in a row that is stored already; all of them unless given. */
  readonly changed: ReadonlySet<string> | undefined
  readonly unreadable: string | undefined
}

/** Of several pushes, each in the order of the tables; within one, what makes room for others comes first. */
export async function readPushedRows(
  sql: Sql,
  tenantId: string,
  changesOfEach: readonly SyncChanges[],
): Promise<readonly (readonly PushedRow[])[]> {
  const tables = getOrderedSyncManifestTables().filter(isSyncTable)
  const sentOfEach = changesOfEach.map((changes) =>
    tables.flatMap((table) => readSentRows(table, changes)),
  )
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

function readSentRows(table: SyncTableName, changes: SyncChanges): readonly SentRow[] {
  const { created, updated, deleted } = ownValue(changes, table) ?? NO_CHANGES
  const rows = [
    ...deleted.map((id) => removalOf(table, id)),
    ...updated.map((record) => readSentRow(table, record, { isNew: false })),
    ...created.map((record) => readSentRow(table, record, { isNew: true })),
  ]
  // The database takes each row once.
  return dropOlderVersions(table, [...new Map(rows.map((row) => [row.id, row])).values()])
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
  }
}

/** A field may come under its own name or its column's: everything after this sees one of them. */
function readSentRow(
  table: SyncTableName,
  record: SyncRecord,
  { isNew }: Pick<SentRow, 'isNew'>,
): SentRow {
  const values: Record<string, unknown> = {}
  let unreadable: string | undefined
  for (const field of fieldsOf(table)) {
    const { name } = field
    // Null is a value: somebody emptied the field.
    const sent = ownValue(record, Object.hasOwn(record, name) ? name : field.column)
    if (sent === undefined) continue
    values[name] = readValue(field, sent)
    if (values[name] === undefined) unreadable ??= name
  }
  return {
    table,
    id: record.id,
    values,
    isNew,
    isRemoval: false,
    changed: readChangedColumns(record),
    unreadable,
  }
}

/** Devices list the columns that were changed since the row was created or last sent, joined by commas. */
function readChangedColumns(record: SyncRecord): ReadonlySet<string> | undefined {
  const changed = ownValue(record, '_changed')
  return typeof changed === 'string' ? new Set(changed.split(',')) : undefined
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
  return sent.map((row) =>
    compare(row, tenantId, {
      ownerTenantId: owners.get(row.id),
      stored: byId.get(row.id) ?? heads.get(String(row.values.businessId)),
    }),
  )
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
  const next: Record<string, unknown> & { id: string } = { id: stored?.id ?? id }
  for (const field of fields) {
    const { name } = field
    if (name === 'id') continue
    const isTaken = Object.hasOwn(values, name) && (!stored || mayChange(sent, field, stored))
    next[name] = (isTaken ? values[name] : stored?.[name]) ?? emptyValue(field)
  }
  if (!stored && 'tenantId' in next) next.tenantId = tenantId
  return {
    table,
    id,
    operation: operationOf(sent, stored),
    stored,
    next,
    changes: fields.filter((field) => differs(field, next, stored)).map(({ name }) => name),
    claimedTenantId: values.tenantId,
    ownerTenantId,
    unreadable,
  }
}

/** An empty text says no more than none. */
function differs(field: Field, next: Values, stored: Values = {}): boolean {
  const [after, before] = [next, stored].map((row) => row[field.name] ?? emptyValue(field))
  return (after === '' ? null : after) !== (before === '' ? null : before)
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

function mayChange(sent: SentRow, { name, column }: Field, stored: SyncRecord): boolean {
  if (FIXED_FIELDS.has(name)) return false
  if (name === 'shopId' && requiresShopPushGuard(sent.table)) return false
  // An older device's new version of a product comes as a row of its own.
  const changed = sent.isNew && sent.id !== stored.id ? undefined : sent.changed
  if (stored.isDeleted !== true) return !changed || changed.has(column)
  // Only a device that means to bring a deleted row back does; it has then written the row anew.
  return changed?.has('is_deleted') === true
}
