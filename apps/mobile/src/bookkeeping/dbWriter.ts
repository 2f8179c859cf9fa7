/** The one way in which screens and services change the shop's records: all of an action or nothing. */

import { groupBy, unfitForSync } from '@corvane/shared/records'
import {
  canBeSent,
  collectDeleteInducedBatchEvidenceFromLocalBatch,
  findPaymentAllocationFrozenFieldChange,
  isEventSourcedTable,
  isPaymentAllocationHeaderTable,
  type LocalBatchWrite,
  requiresPaymentAllocationFieldScope,
  type SyncWriteOperation,
  validateLocalSyncWriteRecord,
} from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import { z } from 'zod'
import { normalizeError } from '../database/normalizeError'
import { runPostCommitHooks } from '../database/postCommitHooks'
import { writeWithProjections } from '../database/projections/engine/writeContext'
import { FIELD_OF_COLUMN } from '../database/recordClass'
import { createLogger } from '../log/logger'
import type { SyncContext, SyncWriteOptions } from '../services/rights/writeOptions'

export interface PreparedWrite<Result> {
  readonly ops: readonly Model[]
  readonly result: Result
}

const log = createLogger('dbWriter')

/**
 * Commits what `build` prepares, as one batch. `build` reads first and prepares then: between the first
 * prepared update and its end it must not wait for the database. A write that is refused stores nothing,
 * and the records show their stored values again.
 */
export async function dbWriter<Result>(
  database: Database,
  build: () => PreparedWrite<Result> | Promise<PreparedWrite<Result>>,
  options: SyncWriteOptions,
): Promise<Result> {
  const { ops, result } = await writeWithProjections(database, 'user write', async (context) => {
    const prepared = await build()
    if (options.mode === 'userWrite') {
      stampLastModified(prepared.ops)
      assertCanBeSent(prepared.ops)
      assertServerWillAccept(prepared.ops, options.syncContext)
    }
    await context.commit(prepared.ops)
    return prepared
  })
  // Not awaited: the sale is stored, and a projection that has to be built anew takes its time.
  void runPostCommitHooks(database, ops, log)
  return result
}

function stampLastModified(ops: readonly Model[]): void {
  const stamp = { last_modified: Date.now() }
  for (const { _raw, table, collection } of ops) {
    // A version that is retired keeps the server's stamp: by it a restored server gets it again.
    if (_raw._status === 'updated' && isEventSourcedTable(table)) continue
    if ('last_modified' in collection.schema.columns) Object.assign(_raw, stamp)
  }
}

/** It would stay on this device for good. */
function assertCanBeSent(ops: readonly Model[]): void {
  const changes = [...groupBy(ops, ({ table }) => table)].map(([table, rows]) => {
    const created = rows.map(({ _raw }) => ({ ..._raw }))
    return [table, { created, updated: [], deleted: [] }]
  })
  if (canBeSent(Object.fromEntries(changes))) return
  throw unfitForSync('too large for one push', '一次保存的内容太多，请分几次录入')
}

function assertServerWillAccept(ops: readonly Model[], context: SyncContext): void {
  const writes = ops.map(describeWrite)
  const deleteInducedBatchEvidence = collectDeleteInducedBatchEvidenceFromLocalBatch(writes)
  try {
    for (const { table, operation, record, changes } of writes) {
      const checks = { mode: 'userWrite', operation, changes, context, deleteInducedBatchEvidence }
      validateLocalSyncWriteRecord(table, record, checks)
    }
    assertPaymentsChangeNothingElse(ops, context)
  } catch (error) {
    throw unfitForSync(reasonOf(error), mendableFaults(error))
  }
}

const OPERATIONS: Readonly<Record<string, SyncWriteOperation>> = {
  create: 'create',
  update: 'update',
}

interface DescribedWrite extends LocalBatchWrite {
  readonly changes: readonly string[]
}

function describeWrite({ table, _raw, _preparedState }: Model): DescribedWrite {
  const { _status, _changed, ...columns } = _raw
  const fieldOf = (column: string) => FIELD_OF_COLUMN.get(column) ?? column
  const given = Object.entries(columns).filter(([, value]) => value !== null)
  return {
    table,
    operation: OPERATIONS[_preparedState ?? ''] ?? 'delete',
    record: Object.fromEntries(given.map(([column, value]) => [fieldOf(column), value])),
    // With what was changed since the row was last sent: the server judges all of it at once.
    changes: _changed.split(',').map(fieldOf),
  }
}

/** Who may take final payments, but not write orders, changes nothing of an order but what is paid. */
function assertPaymentsChangeNothingElse(
  ops: readonly Model[],
  { permissions = [] }: SyncContext,
): void {
  for (const version of ops) {
    const { table, _raw: incoming } = version
    if (!isPaymentAllocationHeaderTable(table)) continue
    if (!requiresPaymentAllocationFieldScope({ table, record: incoming, permissions })) continue
    const previous = version._getRaw('prev_event_id')
    const head = ops.find((op) => op.table === table && op._getRaw('event_id') === previous)
    const field =
      head && findPaymentAllocationFrozenFieldChange({ table, incoming, head: head._raw })
    if (field) throw new Error(`Permission denied for ${table}: a payment must not change ${field}`)
  }
}

/** Our own checks name a field in the user's words; those of the library speak of types. */
function mendableFaults(error: unknown): string {
  if (!(error instanceof z.ZodError)) return ''
  const own = error.issues.filter(({ code }) => code === 'custom')
  return [...new Set(own.map(({ message }) => message))].join('；')
}

/** A schema's own message is a page of JSON. */
function reasonOf(error: unknown): string {
  return error instanceof z.ZodError ? z.prettifyError(error) : normalizeError(error).message
}
