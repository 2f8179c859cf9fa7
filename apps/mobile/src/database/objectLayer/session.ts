import type {
  SqliteConnection,
  SqliteRow,
  SqliteRun,
  SqliteStatement,
  SqliteValue,
} from '../../platform/sqlite/connection'

type Value = SqliteValue | boolean

export type Statement = readonly [sql: string, values: readonly Value[]]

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

  /** Runs all of them or none. */
  async write(statements: readonly Statement[]): Promise<void> {
    const { write } = this.#connection
    // More would push each other out before they are run.
    const isFewEnough = statements.length > 1 && statements.length <= KEPT_STATEMENTS
    if (!write || !isFewEnough) return this.writeOneByOne(statements)
    const runs: SqliteRun[] = []
    for (const [sql, values] of statements) {
      runs.push({ statement: await this.#prepared(sql), values: values.map(toSqlite) })
    }
    await write(runs)
  }

  /** The same where a statement may need what the one before it makes, such as a table. */
  async writeOneByOne(statements: readonly Statement[]): Promise<void> {
    const [only, ...others] = statements
    if (only === undefined) return
    // SQLite makes a single statement atomic by itself.
    if (others.length === 0) return this.run(...only)
    await this.transaction(async () => {
      for (const statement of statements) await this.run(...statement)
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
