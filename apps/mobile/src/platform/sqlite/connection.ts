/** What the application needs of SQLite, and all that differs between devices, browsers and Node. */
export interface SqliteConnection {
  /** Runs one or more statements that take no values. */
  execute(sql: string): Promise<void>
  prepare(sql: string): Promise<SqliteStatement>
  /** Runs all of them or none. Offered where each call takes its time. */
  readonly write?: (runs: readonly SqliteRun[]) => Promise<void>
  close(): Promise<void>
}

/** A prepared statement. One call at a time: a statement has a single cursor. */
export interface SqliteStatement {
  run(values: readonly SqliteValue[]): Promise<void>
  all(values: readonly SqliteValue[]): Promise<readonly SqliteRow[]>
  release(): Promise<void>
}

export interface SqliteRun {
  readonly statement: SqliteStatement
  readonly values: readonly SqliteValue[]
}

/**
 * A device may lose power at any moment: with full synchronisation a committed sale is on the disk, and the
 * write-ahead log keeps that cheap. 16 MB of cache, as in Node: the usual 2 MB don't hold a shop's indexes.
 */
const SETTINGS = `
  pragma journal_mode = wal; pragma synchronous = full;
  pragma cache_size = -16000; pragma temp_store = memory`

/** The locking comes first: with the next setting SQLite already reads the file. */
export async function makeDurable(
  connection: SqliteConnection,
  locking = '',
): Promise<SqliteConnection> {
  try {
    await connection.execute(`${locking} ${SETTINGS}`)
    return connection
  } catch (error) {
    // The file may be damaged, and can't be deleted while it is open.
    await connection.close()
    throw error
  }
}

export function fileOf(databaseName: string): string {
  return `${databaseName}.db`
}

export type SqliteValue = string | number | null
export type SqliteRow = Readonly<Record<string, SqliteValue>>

export type OpenSqlite = (databaseName: string) => Promise<SqliteConnection>

/** Removes the file, however damaged. Nobody may have it open. */
export type DeleteSqlite = (databaseName: string) => Promise<void>

/**
 * - `in_use`: another tab of this browser has the database open.
 * - `no_storage`: this browser offers no place to keep a database, or not here (private window).
 * - `insecure_page`: browsers open their storage only to https pages and to this very machine.
 */
export type StorageRefusal = 'in_use' | 'no_storage' | 'insecure_page'

export class StorageUnavailableError extends Error {
  override readonly name = 'StorageUnavailableError'

  constructor(
    readonly refusal: StorageRefusal,
    cause?: unknown,
  ) {
    super(`The database can't be opened here: ${refusal}`, { cause })
  }
}

/** SQLite's own words, and those of browsers, which give a page only a part of the disk. */
const NO_ROOM = /disk is full|QuotaExceededError/

export function isStorageFull(error: unknown): boolean {
  return error instanceof Error && NO_ROOM.test(error.message)
}
