/** The columns of the shared tables, under the names that their rows have on the wire. */

import { snakeToCamel } from '@corvane/shared/records'
import {
  type Column,
  type Columns,
  isTime,
  ownValue,
  SYNC_FIELD_MAX_LENGTHS,
  SYNCED_TABLES,
  type SyncRecord,
  type SyncTableName,
} from '@corvane/shared/sync'
import { LONGEST_ID } from '../../database/lookupColumns'

type FieldKind = 'text' | 'number' | 'boolean' | 'time'

export interface Field {
  readonly name: string
  readonly column: string
  readonly kind: FieldKind
  readonly isOptional: boolean
  /** Names a record, or who signs: a space behind it would name another. */
  readonly isId: boolean
  readonly maxLength?: number | undefined
}

/** What a device keeps in a column that may not be empty when it was given nothing. */
const EMPTY_VALUES = { text: '', number: 0, boolean: false, time: 0 } as const

const ID: Field = { name: 'id', column: 'id', kind: 'text', isOptional: false, isId: true }

const FIELDS = new Map(
  Object.entries<Columns>(SYNCED_TABLES).map(([table, columns]) => [
    table,
    [ID, ...Object.entries(columns).map(([column, type]) => fieldOf(table, column, type))],
  ]),
)

export function fieldsOf(table: SyncTableName): readonly Field[] {
  const fields = FIELDS.get(table)
  if (!fields) throw new Error(`${table} is no shared table`)
  return fields
}

const BLANKS = new Map(
  [...FIELDS].map(([table, fields]) => [
    table,
    Object.fromEntries(fields.map(({ name }) => [name, undefined])),
  ]),
)

/**
 * To be filled: an object that gets its fields one by one takes five times the memory, and a large push has 70,000.
 */
export function blankRow(table: SyncTableName): Record<string, unknown> {
  return { ...BLANKS.get(table) }
}

export function emptyValue({ kind, isOptional }: Field): unknown {
  return isOptional ? null : EMPTY_VALUES[kind]
}

/** The value as its column holds it, or undefined when it can't be read as one. */
export function readValue(field: Field, value: unknown): unknown {
  if (value === null || value === '') return field.kind === 'text' ? value : emptyValue(field)
  if (field.kind === 'text') return readText(value, field)
  if (field.kind === 'boolean') return readBoolean(value)
  const number = field.kind === 'time' ? readTime(value) : Number(value)
  return Number.isFinite(number) ? number : undefined
}

/** Columns hold an empty value where a record says nothing. A large push asks this of 20,000 rows. */
export function withoutEmptyFields(row: SyncRecord): Readonly<Record<string, unknown>> {
  const filled: Record<string, unknown> = {}
  for (const field in row) {
    const value = row[field]
    if (value !== null && value !== '') filled[field] = value
  }
  return filled
}

/** Without the characters that the database refuses: half an emoji, cut off at a length, must not fail a push. */
export function cleanText(text: string): string {
  return /[\0\ud800-\udfff]/.test(text) ? withoutBrokenCharacters(text) : text
}

function withoutBrokenCharacters(text: string): string {
  return text.replaceAll('\0', '').replace(/\p{Surrogate}/gu, '')
}

function fieldOf(table: string, column: string, type: Column): Field {
  const name = snakeToCamel(column)
  return {
    name,
    column,
    maxLength: ownValue<Readonly<Record<string, number>>>(SYNC_FIELD_MAX_LENGTHS, table)?.[name],
    kind: isTime(type) ? 'time' : readKind(type),
    isOptional: type.includes(' optional'),
    isId: /_(id|by)$/.test(column),
  }
}

function readKind(type: Column): FieldKind {
  if (type.startsWith('number')) return 'number'
  return type.startsWith('boolean') ? 'boolean' : 'text'
}

/** Lists and records are stored as JSON. */
function readText(value: unknown, { isId, maxLength = Infinity }: Field): string {
  const text = typeof value === 'string' ? value : JSON.stringify(value)
  if (isId) return cleanText(text.slice(0, LONGEST_ID)).trim()
  // Refused for one character too many: looking for others with ten million would keep everybody waiting.
  return cleanText(text).slice(0, maxLength + 1)
}

function readBoolean(value: unknown): boolean | undefined {
  if (typeof value === 'boolean') return value
  return value === 0 || value === 1 ? value === 1 : undefined
}

function readTime(value: unknown): number {
  const isDate = typeof value === 'string' && !/^\d+$/.test(value)
  return Math.trunc(isDate ? Date.parse(value) : Number(value))
}
