/** The two requests of synchronisation and their answers. Records travel under their camelCase names. */

import { z } from 'zod'
import { isPlainRecord } from '../../records/keyCase'
import { conflictSchema } from './conflicts'
import { syncErrorDetailSchema } from './errors'
import { SYNC_PULL_REASON_MAX_LENGTH } from './pullCursor'

const time = z.int().min(0)
type RecordOnTheWire = Record<string, unknown> & { id: string }

/** As they came, and judged as a whole: of 100,000 rows each copy, and each fault, would take its time and memory. */
const recordsSchema = z.custom<RecordOnTheWire[]>(
  (value) => Array.isArray(value) && value.every(isRecordOnTheWire),
)
const isRecordOnTheWire = (value: unknown) =>
  isPlainRecord(value) && typeof value.id === 'string' && value.id !== ''
const idsByTableSchema = z.record(z.string(), z.array(z.string()))

/** Rows of a table that were written or removed, in one direction. */
const syncTableChangesSchema = z.object({
  created: recordsSchema,
  updated: recordsSchema,
  deleted: z.array(z.string()),
})
const syncChangesSchema = z.record(z.string(), syncTableChangesSchema)

const pullMigrationSchema = z.object({
  from: time.optional(),
  tables: z.array(z.string()),
  columns: z.array(z.object({ table: z.string(), columns: z.array(z.string()) })),
})

/** When the server has started and ended of late: one that was put back has other stamps than its devices know. */
const startsSchema = z.array(time).readonly().default([])

export const syncPullRequestSchema = z.object({
  schemaVersion: z.int().min(1),
  /** Null on a device that has never completed a pull. */
  lastPulledAt: time.nullable(),
  /** The device may have rows up to this stamp from its own pushes and from a pull that was broken off. */
  seenStamp: time.default(0),
  /** As they came with those stamps; none from an older server. */
  starts: startsSchema,
  /** What the local database has changed since then. */
  migration: pullMigrationSchema.nullable().default(null),
  reason: z.string().max(SYNC_PULL_REASON_MAX_LENGTH).optional(),
  cursor: z.string().max(4000).nullable().default(null),
  pageSize: z.int().positive().optional(),
  /**
   * Rows whose local version can't be trusted; they come with the first page whatever their time, and those that
   * the server never had as deleted. Products, SKUs and supplier prices are named by their business id, because
   * their rows may have other ids on the server.
   */
  refetch: idsByTableSchema.default({}),
})

const stampRangeSchema = z.object({ after: time, until: time })

export const syncPullAnswerSchema = z.object({
  changes: syncChangesSchema,
  /** Null on the last page. */
  cursor: z.string().nullable(),
  /** The device is up to date to this stamp once it has stored the last page. */
  until: time,
  /** The server lacks rows with these stamps, which the device has seen: a backup was put back. */
  lost: stampRangeSchema.nullable().default(null),
  starts: startsSchema,
})

export const syncPushRequestSchema = z.object({
  schemaVersion: z.int().min(1),
  lastPulledAt: time,
  changes: syncChangesSchema,
})

/** The server already has what a row says, or lacks what it stands on. */
const syncReplaySchema = z.object({
  reason: z.enum([
    'duplicate_terminal_cancel',
    'duplicate_financial_reverse',
    'duplicate_settlement_allocation',
    'missing_settlement_anchor',
  ]),
  table: z.string(),
  /** The row that stays; empty when there is none. */
  canonicalRecordId: z.string(),
  skippedRecordId: z.string(),
  entityKey: z.object({ field: z.string(), value: z.string() }).optional(),
})

/**
 * A newer server may report what this device has no name for. Such a row stays unsent, as `heldIds` says, and the
 * others don't wait for it.
 */
function listOfKnown<Report>(schema: z.ZodType<Report>) {
  return z
    .array(z.unknown())
    .transform((reports) => reports.flatMap((report) => schema.safeParse(report).data ?? []))
}

export const syncPushAnswerSchema = z.object({
  conflicts: listOfKnown(conflictSchema),
  replays: listOfKnown(syncReplaySchema),
  /** Every row that was not stored: it stays unsent on the device, with a conflict of its own or not. */
  heldIds: idsByTableSchema,
  /** Those of them that the server may not have in an earlier state either: what names them has to wait. */
  missingIds: idsByTableSchema.default({}),
  /** Only for failures of the whole request that may pass. */
  errorDetails: z.record(z.string(), syncErrorDetailSchema),
  /** The server has written more than it was sent: the next pull brings it. */
  hasNews: z.boolean().default(false),
  /** No stored row has a later one, whichever push it came with. 0 when the push was not looked at. */
  lastStamp: time.default(0),
})

export type SyncRecord = Readonly<RecordOnTheWire>
export type SyncTableChanges = z.infer<typeof syncTableChangesSchema>
export type SyncChanges = z.infer<typeof syncChangesSchema>
export type StampRange = Readonly<z.infer<typeof stampRangeSchema>>
export type SyncPullRequest = z.infer<typeof syncPullRequestSchema>
export type SyncPullAnswer = z.infer<typeof syncPullAnswerSchema>
export type SyncPushRequest = z.infer<typeof syncPushRequestSchema>
export type SyncPushAnswer = z.infer<typeof syncPushAnswerSchema>
export type SyncReplay = z.infer<typeof syncReplaySchema>
