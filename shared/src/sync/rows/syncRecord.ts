/** The check that every synchronised record passes before it may be written as a user's change. */

import { z } from 'zod'
import {
  getDateFieldsForTable,
  getTableContract,
  type SyncTableContract,
} from '../tables/tableContracts'
import {
  causalityFieldsSchema,
  eventSourcingFieldsSchema,
  productHeadVersionFieldsSchema,
} from './eventFields'
import {
  type FieldReport,
  validateSyncRecordDecimalBounds,
  validateSyncRecordFieldLengths,
} from './fieldLimits'
import { validateSyncRecordValues } from './fieldValues'
import type { SyncRow } from './recordFields'
import { findTableIssues, isMeaningful } from './recordRules'

export type SyncRecordSchema = z.ZodType<Record<string, unknown>>

/** Building a schema costs more than checking a record, and a batch holds hundreds of one table. */
const builtSchemas = new Map<string, SyncRecordSchema>()

/** Throws for a table that is not synchronised. */
export function getSyncRecordSchema(table: string): SyncRecordSchema {
  const built = builtSchemas.get(table)
  if (built) return built
  const schema = buildSchema(getTableContract(table))
  builtSchemas.set(table, schema)
  return schema
}

/** Throws a validation error that holds every issue. Fields that the check doesn't know are kept. */
export function parseSyncRecord(table: string, record: unknown): Record<string, unknown> {
  return getSyncRecordSchema(table).parse(record)
}

/** A copy whose dates are time values; what can't be read as a date stays as it came. */
export function normalizeDateFields(table: string, record: SyncRow): Record<string, unknown> {
  const normalized: Record<string, unknown> = { ...record }
  for (const field of getDateFieldsForTable(table)) {
    if (Object.hasOwn(normalized, field)) normalized[field] = toTime(normalized[field])
  }
  return normalized
}

function buildSchema(contract: SyncTableContract): SyncRecordSchema {
  return z
    .looseObject({
      id: z.guid(),
      tenantId: contract.requiresTenantId ? z.guid() : z.guid().optional(),
      isDeleted: z.boolean().optional(),
      lastModified: z.number().optional(),
      ...(contract.requiresEventSourcingFields && {
        ...eventSourcingFieldsSchema.shape,
        ...causalityFieldsSchema.shape,
      }),
      ...(contract.requiresEventTypeOnly && productHeadVersionFieldsSchema.shape),
      ...(contract.entityKeyField === 'businessId' && { businessId: z.guid() }),
      ...(contract.entityKeyField === 'billNo' && { billNo: z.string().trim().min(1) }),
    })
    .superRefine((record, context) => {
      const report = (field: string, message: string) =>
        context.addIssue({ code: 'custom', path: [field], message })
      validateSyncRecordFieldLengths(contract.table, record, report)
      validateSyncRecordDecimalBounds(contract.table, record, report)
      validateSyncRecordValues(contract.table, record, report)
      checkEntityKey(contract, record, report)
      for (const { path, message } of findTableIssues(contract.table, record)) {
        context.addIssue({ code: 'custom', path: [...path], message })
      }
    })
}

/** A record with both keys would be found as two different things. */
function checkEntityKey(contract: SyncTableContract, record: SyncRow, report: FieldReport): void {
  const expected = contract.entityKeyField
  if (!expected) return
  const unexpected = expected === 'billNo' ? 'businessId' : 'billNo'
  if (!isMeaningful(record[unexpected])) return
  report(
    unexpected,
    `Unexpected entity key "${unexpected}" for table ${contract.table}. Use "${expected}".`,
  )
}

const ISO_DATE = /^\d{4}-\d{2}(-\d{2}|$)/

/** Only ISO texts: engines disagree about every other form. */
function toTime(value: unknown): unknown {
  if (typeof value === 'number') return new Date(value)
  if (typeof value !== 'string' || !ISO_DATE.test(value)) return value
  const time = new Date(value)
  return Number.isNaN(time.getTime()) ? value : time
}
