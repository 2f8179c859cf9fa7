export type StartFailureReason =
  | 'setting_wrong'
  | 'port_taken'
  | 'address_unusable'
  | 'folder_unusable'
  | 'folder_in_use'
  | 'database_unusable'
  | 'database_newer'

/** What keeps the server from starting, in one sentence for the person who starts it. */
export class StartFailure extends Error {
  override readonly name = 'StartFailure'

  constructor(
    readonly reason: StartFailureReason,
    message: string,
    cause?: unknown,
  ) {
    super(message, { cause })
  }
}

const DISK_FULL = 'The disk is full. Make room on it, but not in the data folder, and start again.'

/** What the person can do, by the names that Node and PostgreSQL give to the error. */
const REMEDIES: Readonly<Record<string, string>> = {
  ENOSPC: DISK_FULL,
  '53100': DISK_FULL,
  '42501': 'The user that DATABASE_URL names must own the database, with all that is in it.',
}

/** Ends a program that somebody started at a terminal. */
export function reportFailure(error: unknown): void {
  const remedy = REMEDIES[errorCode(error)]
  console.error(remedy ?? (error instanceof StartFailure ? error.message : error))
  process.exitCode = 1
}

/** The short name that Node and PostgreSQL give an error, such as EADDRINUSE. */
export function errorCode(error: unknown): string {
  const code = error instanceof Error && 'code' in error ? error.code : undefined
  return typeof code === 'string' ? code : 'no error code'
}
