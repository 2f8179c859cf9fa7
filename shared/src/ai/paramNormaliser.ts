/**
 * Reads the parameters that a language model filled in. Its small mistakes of form (a number as text,
 * a list as JSON text) are repaired and noted; everything else that is wrong is reported.
 */

import { isPlainRecord, type PlainRecord } from '../records/keyCase'
import { parseStoredJson } from '../records/storedJson'
import { ownValue } from '../sync/rows/ownValue'
import { readNumber } from '../sync/rows/readNumber'
import type {
  AiParamSchema,
  AiParamSpec,
  ArrayParamSpec,
  ObjectParamSpec,
  TextParamSpec,
} from './lenientParams'

export interface NormalizedAiParams {
  readonly valid: boolean
  readonly errors: readonly string[]
  readonly normalizedParams: PlainRecord
  /** One note for each repair. */
  readonly coercionsApplied: readonly string[]
}

/**
 * Reads what was supplied first and looks for absent required names second, so errors come in that
 * order. A faulty parameter doesn't stop the rest from being read.
 */
export function normalizeAiParamsBySchema(
  schema: AiParamSchema,
  screen: string,
  params: PlainRecord | null | undefined,
): NormalizedAiParams {
  const report: Report = { screen, errors: [], notes: [] }
  const supplied = params ?? {}
  const normalized = Object.entries(supplied).map(([name, value]) => {
    // Looks at own names: 'constructor' would otherwise be found on the prototype and pass for a
    // declared parameter.
    const spec = ownValue(schema, name)
    if (!spec) refuseUnexpected(report, name)
    return [name, spec && normalizeValue(spec, value, name, report)] as const
  })
  for (const [name, spec] of Object.entries(schema)) {
    // A required name supplied as null was reported in `normalizeValue` already; testing for the
    // key, not the value, avoids a second error.
    if (spec.required && !Object.hasOwn(supplied, name)) refuseMissing(report, name)
  }
  // Repairs don't make the result invalid: { quantity: ' 3 ' } gives a valid result with quantity
  // 3 and one note.
  return {
    valid: report.errors.length === 0,
    errors: report.errors,
    normalizedParams: recordOfPresent(normalized),
    coercionsApplied: report.notes,
  }
}

/** Adds what it finds to `errors` and `notes`. */
export function normalizeValueBySchema(
  spec: AiParamSpec,
  value: unknown,
  screen: string,
  path: string,
  errors: string[],
  notes: string[],
): unknown {
  // The caller's own arrays go into the report, so they fill up in place and may already hold
  // entries from earlier calls.
  return normalizeValue(spec, value, path, { screen, errors, notes })
}

interface Report {
  readonly screen: string
  readonly errors: string[]
  readonly notes: string[]
}

/**
 * Returns the value to keep, or undefined for one to leave out. Undefined alone is no sign of an
 * error, as an optional null gives it too; the errors in the report decide.
 */
function normalizeValue(spec: AiParamSpec, value: unknown, path: string, report: Report): unknown {
  if (value === null || value === undefined) {
    if (spec.required) refuseMissing(report, path)
    return undefined
  }
  switch (spec.kind) {
    case 'string':
      return normalizeText(spec, value, path, report)
    case 'number':
      return normalizeNumber(value, path, report)
    case 'boolean':
      return normalizeBoolean(value, path, report)
    case 'date':
      return normalizeDate(value, path, report)
    case 'json-string':
      return normalizeJsonText(value, path, report)
    case 'object':
      return normalizeObject(spec, value, path, report)
    case 'array':
      return normalizeArray(spec, value, path, report)
  }
}

function normalizeText(spec: TextParamSpec, value: unknown, path: string, report: Report) {
  if (typeof value !== 'string') return refuse(report, path, 'string')
  const { allowedValues } = spec
  if (allowedValues && !allowedValues.includes(value)) {
    // No return here: a word outside the list is reported and still kept, as the value has the
    // right type.
    refuse(report, path, `one of ${allowedValues.join(', ')}`)
  }
  return value
}

function normalizeNumber(value: unknown, path: string, report: Report) {
  // ' 3 ' is read as 3, while '3件' and NaN give undefined and are refused.
  const number = readNumber(value)
  if (number === undefined) return refuse(report, path, 'number')
  if (typeof value === 'string') noteCoerced(report, path, 'string to number')
  return number
}

function normalizeBoolean(value: unknown, path: string, report: Report) {
  if (typeof value === 'boolean') return value
  // Exact spelling counts: 'True', 'yes' and 1 are refused rather than guessed at.
  if (value !== 'true' && value !== 'false') return refuse(report, path, 'boolean')
  noteCoerced(report, path, 'string to boolean')
  return value === 'true'
}

function normalizeDate(value: unknown, path: string, report: Report) {
  // A text is kept as it came, without a check that it names a day.
  if (typeof value === 'string') return value
  // An invalid Date has NaN as its time, and toISOString would throw a RangeError on it.
  const isDate = value instanceof Date && !Number.isNaN(value.getTime())
  if (!isDate) return refuse(report, path, 'date')
  noteCoerced(report, path, 'Date to ISO string')
  return value.toISOString()
}

function normalizeJsonText(value: unknown, path: string, report: Report) {
  if (typeof value !== 'string') return refuse(report, path, 'json-string')
  // Parsed just to test it: the text itself is what stays, even when it turns out broken.
  if (parseStoredJson(value) === undefined) refuse(report, path, 'valid JSON string')
  return value
}

function normalizeObject(spec: ObjectParamSpec, value: unknown, path: string, report: Report) {
  const record = unpacked(spec, value, path, report)
  if (!isPlainRecord(record)) return refuse(report, path, 'object')

  const { properties } = spec
  // An empty path means that the object itself is the root, so its fields are named 'code' and not
  // '.code'.
  const childPath = (name: string) => (path === '' ? name : `${path}.${name}`)
  // Goes through the declared properties, not the record, so absent required ones are noticed too;
  // the loop after it finds the names that nobody declared.
  const normalized = Object.entries(properties).map(([name, property]) => {
    const child = normalizeValue(property, ownValue(record, name), childPath(name), report)
    return [name, child] as const
  })
  for (const name of Object.keys(record)) {
    if (!Object.hasOwn(properties, name)) refuseUnexpected(report, childPath(name))
  }
  return recordOfPresent(normalized)
}

/** An element that can't be read leaves its place empty: the others keep their positions. */
function normalizeArray(spec: ArrayParamSpec, value: unknown, path: string, report: Report) {
  const list = unpacked(spec, value, path, report)
  if (!Array.isArray(list)) return refuse(report, path, 'array')
  // The ?? null fills the gap that undefined would leave: in [line, 7, line] the second place
  // becomes null and the last line keeps index 2.
  return list.map(
    (element: unknown, index) =>
      normalizeValue(spec.items, element, `${path}[${index}]`, report) ?? null,
  )
}

function unpacked(
  spec: ObjectParamSpec | ArrayParamSpec,
  value: unknown,
  path: string,
  report: Report,
): unknown {
  if (typeof value !== 'string' || !spec.allowStringified) return value
  const parsed = parseStoredJson(value)
  // Text that can't be parsed goes back unchanged, and the caller refuses it because a string is
  // neither a record nor a list.
  if (parsed === undefined) return value
  // Noted before the caller checks the shape, so a parsed text may still be refused afterwards.
  report.notes.push(`Parsed JSON string for ${quoted(path)}`)
  return parsed
}

function recordOfPresent(entries: readonly (readonly [string, unknown])[]): PlainRecord {
  // Drops undefined alone; 0, false, '' and null are values and stay.
  return Object.fromEntries(entries.filter(([, value]) => value !== undefined))
}

/**
 * Gives back undefined so that a caller can report and give up the value in one statement.
 */
function refuse(report: Report, path: string, expected: string): undefined {
  report.errors.push(
    `Invalid param ${quoted(path)} for screen "${report.screen}": expected ${expected}`,
  )
}

function refuseUnexpected(report: Report, path: string): void {
  report.errors.push(`Unexpected param ${quoted(path)} for screen "${report.screen}"`)
}

function refuseMissing(report: Report, path: string): void {
  report.errors.push(`Missing required param ${quoted(path)} for screen "${report.screen}"`)
}

function noteCoerced(report: Report, path: string, change: string): void {
  report.notes.push(`Coerced ${quoted(path)} from ${change}`)
}

function quoted(path: string): string {
  return `"${path || 'root'}"`
}
