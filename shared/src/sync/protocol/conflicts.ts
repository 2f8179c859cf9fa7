/** Why a local row and the server's version of it can't simply be merged, in the words both ends share. */

import { z } from 'zod'
import { canonicalPhoneNumber } from '../../records/people/phoneNumber'
import { ownValue } from '../rows/ownValue'
import {
  isMarkedDeleted,
  isUnsyncedRecord,
  readRecordField,
  type SyncRow,
} from '../rows/recordFields'
import { SYNC_MANIFEST } from '../tables/manifest'
import { getEntityTypeForTable, SYNC_ENTITY_KEY_FIELD_MAP } from '../tables/tableSets'
import { type SyncErrorCode, syncErrorCodeSchema } from './errors'

export {
  collectIncomingSkuCodeUpdates,
  isActiveIncomingSyncRecord,
  listActiveIncomingProductAggregateRows,
} from '../products/incomingProducts'
export { readSyncRecordField } from '../rows/recordFields'

export const conflictEntityTypeSchema = z.enum(['order', 'product'])
export const conflictEntityKeySchema = z.object({
  field: z.enum(['bill_no', 'business_id']),
  value: z.string().min(1),
})
export const rejectedMutationOperationSchema = z.enum(['create', 'update', 'delete'])

const rowSnapshot = z.record(z.string(), z.unknown())

const rowOfEntity = {
  table: z.string(),
  entityType: conflictEntityTypeSchema,
  entityKey: conflictEntityKeySchema,
  recordId: z.string(),
}

/** An unpushed local version has the number of a version that the server sends. */
export const sequenceConflictSchema = z.object({
  type: z.literal('sequence_conflict'),
  ...rowOfEntity,
  localSequence: z.number().optional(),
  serverMaxSequence: z.number(),
  localRecord: rowSnapshot.optional(),
  serverLatestRecord: rowSnapshot.nullable(),
})

/** An unpushed local row and a server row share a value that only one may have; the local one joins the other. */
export const uniqueConstraintMergeSchema = z.object({
  type: z.literal('unique_constraint_merge'),
  table: z.string(),
  localId: z.string(),
  serverId: z.string().optional(),
  conflictField: z.string().optional(),
  conflictValue: z.unknown().optional(),
  localRecord: rowSnapshot.optional(),
  serverRecord: rowSnapshot,
})

/** Two devices created the same product, SKU or supplier link, each under a business id of its own. */
export const identityConflictSchema = z.object({
  type: z.literal('identity_conflict'),
  ...rowOfEntity,
  conflictField: z.enum(['code', 'sku', 'sku_supplier']),
  conflictValue: z.string(),
  localRecord: rowSnapshot.optional(),
  serverRecord: rowSnapshot,
  message: z.string().optional(),
  mergeKind: z.enum(['product_code', 'sku', 'sku_supplier']).optional(),
  localBusinessId: z.string().optional(),
  /** The server's: the one that stays. */
  canonicalBusinessId: z.string().optional(),
})

/** The server already has a document under the number of a new one. */
export const initConflictSchema = z.object({
  type: z.literal('init_conflict'),
  ...rowOfEntity,
  serverHead: rowSnapshot.nullable(),
})

/** The server doesn't know the document that a row continues. */
export const orphanConflictSchema = z.object({
  type: z.literal('orphan_conflict'),
  ...rowOfEntity,
  serverHead: z.null(),
})

/** The local version continues one that is no longer the server's latest. */
export const causalityConflictSchema = z.object({
  type: z.literal('causality_conflict'),
  ...rowOfEntity,
  localPrevEventId: z.string().optional(),
  serverHeadEventId: z.string().optional(),
  serverHead: rowSnapshot.nullable(),
})

export const rejectedMutationConflictSchema = z.object({
  type: z.literal('rejected_mutation'),
  table: z.string(),
  recordId: z.string(),
  operation: rejectedMutationOperationSchema,
  code: syncErrorCodeSchema,
  entityType: conflictEntityTypeSchema.optional(),
  entityKey: conflictEntityKeySchema.optional(),
  field: z.string().optional(),
  message: z.string().optional(),
  context: rowSnapshot.optional(),
  localRecord: rowSnapshot.optional(),
  serverRecord: rowSnapshot.optional(),
})

export const conflictSchema = z.discriminatedUnion('type', [
  sequenceConflictSchema,
  uniqueConstraintMergeSchema,
  identityConflictSchema,
  initConflictSchema,
  orphanConflictSchema,
  causalityConflictSchema,
  rejectedMutationConflictSchema,
])

export type ConflictEntityType = z.infer<typeof conflictEntityTypeSchema>
export type ConflictEntityKey = Readonly<z.infer<typeof conflictEntityKeySchema>>
export type RejectedMutationOperation = z.infer<typeof rejectedMutationOperationSchema>
export type SequenceConflict = Readonly<z.infer<typeof sequenceConflictSchema>>
export type UniqueConstraintMerge = Readonly<z.infer<typeof uniqueConstraintMergeSchema>>
export type IdentityConflict = Readonly<z.infer<typeof identityConflictSchema>>
export type CausalityConflict = Readonly<z.infer<typeof causalityConflictSchema>>
export type RejectedMutationConflict = Readonly<z.infer<typeof rejectedMutationConflictSchema>>
export type SyncConflict = Readonly<z.infer<typeof conflictSchema>>

export type ParsedConflicts =
  | { readonly success: true; readonly data: readonly SyncConflict[] }
  | {
      readonly success: false
      /** What could be read in spite of the errors. */
      readonly data: readonly SyncConflict[]
      readonly errors: readonly z.ZodError[]
    }

export function parseConflicts(items: readonly unknown[]): readonly SyncConflict[] {
  return items.map((item) => conflictSchema.parse(item))
}

export function safeParseConflicts(items: readonly unknown[]): ParsedConflicts {
  const results = items.map((item) => conflictSchema.safeParse(item))
  const data = results.flatMap((result) => (result.success ? [result.data] : []))
  const errors = results.flatMap((result) => (result.success ? [] : [result.error]))
  return errors.length === 0 ? { success: true, data } : { success: false, data, errors }
}

/** Only the first local row of the same number counts: a synced one means that the server knows it. */
export function detectSequenceConflict(pull: {
  readonly table: string
  readonly entityKey: ConflictEntityKey
  readonly localRecords: readonly SyncRow[]
  readonly incomingRecord: SyncRow
  readonly serverMaxSequence: number
  readonly serverLatestRecord: SyncRow | null
}): SequenceConflict | null {
  const { id, sequence } = pull.incomingRecord
  if (typeof sequence !== 'number') return null
  const local = pull.localRecords.find((row) => row.sequence === sequence && row.id !== id)
  if (!local || !isUnsyncedRecord(local)) return null
  return {
    type: 'sequence_conflict',
    table: pull.table,
    entityType: getEntityTypeForTable(pull.table),
    entityKey: pull.entityKey,
    recordId: String(id),
    localSequence: sequence,
    serverMaxSequence: pull.serverMaxSequence,
    localRecord: local,
    serverLatestRecord: pull.serverLatestRecord,
  }
}

const UNIQUE_FIELDS: Readonly<Record<string, readonly string[]>> = {
  suppliers: ['name'],
  customers: ['phone'],
  product_unit_conversions: ['productBusinessId'],
}
export const UNIQUE_MERGE_TABLES: readonly string[] = Object.keys(UNIQUE_FIELDS)

export function getUniqueFieldsForTable(table: string): readonly string[] {
  return ownValue(UNIQUE_FIELDS, table) ?? []
}

/** Of a field that only one row may have. Phones were once stored as somebody typed them: +86 138 0000 1004. */
export function comparableText(field: string, text: string): string {
  return field === 'phone' ? canonicalPhoneNumber(text) : text
}

/** A deleted server row holds no value against a live one, nor does a customer without a phone. */
export function detectUniqueConstraintConflict(pull: {
  readonly table: string
  readonly localRecords: readonly SyncRow[]
  readonly incomingRecord: SyncRow
  readonly uniqueFields: readonly string[]
}): UniqueConstraintMerge | null {
  const { table, incomingRecord } = pull
  if (isMarkedDeleted(incomingRecord)) return null
  const rivals = pull.localRecords
    .filter((row) => row.id !== incomingRecord.id && isUnsyncedRecord(row))
    .filter((row) => table !== 'product_unit_conversions' || !isMarkedDeleted(row))
  for (const conflictField of pull.uniqueFields) {
    const conflictValue = readRecordField(incomingRecord, conflictField)
    if (isBlank(conflictValue)) continue
    const comparable = (value: unknown) =>
      typeof value === 'string' ? comparableText(conflictField, value) : value
    const wanted = comparable(conflictValue)
    const local = rivals.find((row) => comparable(readRecordField(row, conflictField)) === wanted)
    if (!local) continue
    return {
      type: 'unique_constraint_merge',
      table,
      localId: String(local.id),
      serverId: String(incomingRecord.id),
      conflictField,
      conflictValue,
      localRecord: local,
      serverRecord: incomingRecord,
    }
  }
  return null
}

export function buildRejectedMutationConflict(rejection: {
  readonly table: string
  readonly recordId: string
  readonly operation: RejectedMutationOperation
  readonly code: SyncErrorCode
  readonly entityKeyValue?: string | null | undefined
  readonly field?: string | undefined
  readonly message?: string | undefined
  readonly context?: SyncRow | undefined
  readonly localRecord?: SyncRow | undefined
  readonly serverRecord?: SyncRow | undefined
}): RejectedMutationConflict {
  const { entityKeyValue, ...facts } = rejection
  return {
    type: 'rejected_mutation',
    ...facts,
    ...identifyEntity(rejection.table, entityKeyValue?.trim() ?? ''),
    localRecord: rejection.localRecord ?? { id: rejection.recordId },
  }
}

/** Money rows belong to no entity of the manifest but carry a bill number too. */
function identifyEntity(
  table: string,
  value: string,
): Pick<RejectedMutationConflict, 'entityType' | 'entityKey'> {
  if (value === '') return {}
  const field = ownValue(SYNC_ENTITY_KEY_FIELD_MAP, table) ?? 'bill_no'
  return { entityType: ownValue(SYNC_MANIFEST, table)?.entityType, entityKey: { field, value } }
}

function isBlank(value: unknown): boolean {
  return value === undefined || (typeof value === 'string' && value.trim() === '')
}
