/** What a check before writing answers: the caller's own object, or everything that is wrong with it. */

import type { z } from 'zod'

export type IssuePath = readonly (string | number)[]

export interface ValidationIssue {
  readonly message: string
  /** Field names and list positions, from the document down to the field. */
  readonly path: IssuePath
}

export type PersistenceValidationResult<Value> =
  | { readonly ok: true; readonly value: Value }
  | { readonly ok: false; readonly issues: readonly ValidationIssue[] }

/** Its message is for the user, who reads it as it stands, however long it is and whatever it names. */
export class UserFacingError extends Error {
  readonly userMessage: string

  constructor(message: string, userMessage = message) {
    super(message)
    this.userMessage = userMessage
  }
}

/** A document or record that may not be written. Its message says each fault once, however many lines have it. */
export class PersistenceValidationError extends UserFacingError {
  override name = 'PersistenceValidationError'

  constructor(readonly issues: readonly ValidationIssue[]) {
    super([...new Set(issues.map((issue) => issue.message))].join('；'))
  }
}

/** A broken rule of the shop, said in words for the user. */
export class BusinessValidationError extends UserFacingError {
  override name = 'BusinessValidationError'
}

/** A refused input. */
export class ValidationError extends UserFacingError {
  override name = 'ValidationError'
}

/**
 * For a record that the server would refuse, so that the device doesn't store it either. The reason is for
 * the log; what the user can mend is said in `userMessage`, if there is anything.
 */
export function unfitForSync(reason: string, userMessage = ''): ValidationError {
  return new ValidationError(`数据不符合同步提交要求，未写入本地数据库：${reason}`, userMessage)
}

export function buildValidationIssue(message: string, path: IssuePath): ValidationIssue {
  return { message, path }
}

export function issuesFromParseError(error: z.ZodError): ValidationIssue[] {
  return error.issues.map(({ message, path }) => ({
    message,
    path: path.map((step) => (typeof step === 'symbol' ? String(step) : step)),
  }))
}

/** Any other error is a fault of the program and goes on. */
export function pushBusinessValidationIssue(
  issues: ValidationIssue[],
  error: unknown,
  path: IssuePath,
): void {
  if (!(error instanceof BusinessValidationError)) throw error
  issues.push(buildValidationIssue(error.message, path))
}

/** Runs business checks up to the first broken rule, which becomes one issue. */
export function collectBrokenRule(
  issues: ValidationIssue[],
  path: IssuePath,
  checks: () => void,
): void {
  try {
    checks()
  } catch (error) {
    pushBusinessValidationIssue(issues, error, path)
  }
}

/** Adds what a schema refuses and gives back what it read. */
export function collectParsed<Schema extends z.ZodType>(
  issues: ValidationIssue[],
  schema: Schema,
  value: unknown,
): z.output<Schema> | undefined {
  const parsed = schema.safeParse(value)
  if (parsed.success) return parsed.data
  // One by one: a call takes only so many arguments, and a huge document has more faults than that.
  for (const issue of issuesFromParseError(parsed.error)) issues.push(issue)
  return undefined
}

export function resultOf<Value>(
  value: Value,
  issues: readonly ValidationIssue[],
): PersistenceValidationResult<Value> {
  return issues.length === 0 ? { ok: true, value } : { ok: false, issues }
}

/** Judges a record by one schema; the record may be put together from the caller's value. */
export function checkRecord<Value>(
  value: Value,
  schema: z.ZodType,
  record: unknown = value,
): PersistenceValidationResult<Value> {
  const issues: ValidationIssue[] = []
  collectParsed(issues, schema, record)
  return resultOf(value, issues)
}

export function assertValidationResult<Value>(result: PersistenceValidationResult<Value>): Value {
  if (!result.ok) throw new PersistenceValidationError(result.issues)
  return result.value
}

/** Of a stored record only what a change touches is judged: it may be older than a rule. */
export function issuesOfChange(
  result: PersistenceValidationResult<unknown>,
  changes: object,
): ValidationIssue[] {
  if (result.ok) return []
  return result.issues.filter(({ path: [field] }) => fieldOf(changes, String(field)) !== undefined)
}

export function assertValidChange(
  result: PersistenceValidationResult<unknown>,
  changes: object,
): void {
  const issues = issuesOfChange(result, changes)
  if (issues.length > 0) throw new PersistenceValidationError(issues)
}

/** A field of an input that may be anything. */
export function fieldOf(input: unknown, name: string): unknown {
  return typeof input === 'object' && input !== null ? Reflect.get(input, name) : undefined
}

/** What isn't a number reads as nothing: the schema of the field refuses it. */
export function numberField(input: unknown, name: string): number | undefined {
  const value = fieldOf(input, name)
  return typeof value === 'number' ? value : undefined
}
