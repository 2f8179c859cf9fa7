import type {
  SqliteConnection,
  SqliteRow,
  SqliteStatement,
  SqliteValue,
} from '../../platform/sqlite/connection'

type Value = SqliteValue | boolean

const KEPT_STATEMENTS = 200

/** One open connection with its transactions and its prepared statements. Takes one call at a time. */
export class SqliteSession {
  readonly #connection: SqliteConnection
  readonly #statements = new Map<string, SqliteStatement>()

  constructor(connection: SqliteConnection) {
    this.#connection = connection
  }

  close(): Promise<void> {
    return this.#connection.close()
  }

  execute(sql: string): Promise<void> {
    return this.#connection.execute(sql)
  }

  async run(sql: string, values: readonly Value[]): Promise<void> {
    const statement = await this.#prepared(sql)
    await statement.run(values.map(toSqlite))
  }

  async all(sql: string, values: readonly Value[] = []): Promise<readonly SqliteRow[]> {
    const statement = await this.#prepared(sql)
    return statement.all(values.map(toSqlite))
  }

  /** Does all of the work or none. Each piece changes the file with one statement, which SQLite makes atomic. */
  async atomically(pieces: readonly (() => Promise<void>)[]): Promise<void> {
    const [only, ...others] = pieces
    if (only === undefined) return
    if (others.length === 0) return only()
    await this.transaction(async () => {
      for (const piece of pieces) await piece()
    })
  }

  async transaction(work: () => Promise<void>): Promise<void> {
    await this.execute('begin immediate')
    try {
      await work()
      await this.execute('commit')
    } catch (error) {
      await this.#rollBack()
      throw error
    }
  }

  /** SQLite has rolled back by itself after some failures, such as a full disk. */
  async #rollBack(): Promise<void> {
    try {
      await this.execute('rollback')
    } catch {
      // No transaction was left to roll back.
    }
  }

  /** Preparing a statement costs more than running it, so those used last are kept. */
  async #prepared(sql: string): Promise<SqliteStatement> {
    const statement = this.#statements.get(sql) ?? (await this.#connection.prepare(sql))
    this.#statements.delete(sql)
    this.#statements.set(sql, statement)
    const [longestUnused] = this.#statements
    if (longestUnused !== undefined && this.#statements.size > KEPT_STATEMENTS) {
      this.#statements.delete(longestUnused[0])
      await longestUnused[1].release()
    }
    return statement
  }
}

/** SQLite has no booleans. */
function toSqlite(value: Value): SqliteValue {
  return typeof value === 'boolean' ? Number(value) : value
}
