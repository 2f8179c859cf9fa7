/*
 * Turns whatever stopped the start into one error whose code tells a database version that no
 * migration covers from other failures.
 */
import { DatabaseVersionError } from './objectLayer/setUp'

const MESSAGES = {
  MISSING_MIGRATION: 'Database migration is missing and startup is blocked.',
  BOOTSTRAP_ERROR: 'Database bootstrap failed.',
} as const

/** The application can't start. `cause` is what went wrong. */
export class DatabaseBootstrapError extends Error {
  override readonly name = 'DatabaseBootstrapError'

  constructor(
    readonly code: keyof typeof MESSAGES,
    cause: unknown,
  ) {
    super(MESSAGES[code], { cause })
  }
}

export function classifyBootstrapError(error: unknown): DatabaseBootstrapError {
  // A version error refused for another reason counts as BOOTSTRAP_ERROR too: the class alone
  // doesn't decide.
  const isMissing = error instanceof DatabaseVersionError && error.refusal === 'no_migration'
  return new DatabaseBootstrapError(isMissing ? 'MISSING_MIGRATION' : 'BOOTSTRAP_ERROR', error)
}
