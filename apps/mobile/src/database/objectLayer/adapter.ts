import type { AppSchema, DatabaseAdapter, RawRecord, RecordId } from '@nozbe/watermelondb'
import encodeQuery from '@nozbe/watermelondb/adapters/sqlite/encodeQuery'
import type {
  BatchOperation,
  CachedFindResult,
  CachedQueryResult,
  UnsafeExecuteOperations,
} from '@nozbe/watermelondb/adapters/type'
import type { SerializedQuery } from '@nozbe/watermelondb/Query'
import { sanitizedRaw } from '@nozbe/watermelondb/RawRecord'
import type { SchemaMigrations } from '@nozbe/watermelondb/Schema/migrations'
import type { ResultCallback } from '@nozbe/watermelondb/utils/fp/Result'
import type { OpenSqlite, SqliteRow } from '../../platform/sqlite/connection'
import { type EncodedWrite, encodeWrites, schemaOfTable } from './encodeWrites'
import { SeenRecords } from './seenRecords'
import { SqliteSession, type Statement } from './session'
import { emptyTables, setUpSchema } from './setUp'

export interface SqliteAdapterOptions {
  readonly dbName: string
  readonly schema: AppSchema
  readonly migrations?: SchemaMigrations
  readonly openSqlite: OpenSqlite
}

const QUIET_MS = 500
/** 16 MB. During a long download nothing is quiet, and SQLite copies its log on the way. */
const MOST_LOG_PAGES = 4000

/**
 * Carries the object layer's calls to SQLite, one after another in the order they came. Calls that come
 * before the schema is set up wait for it, and fail with it.
 */
export class SqliteAdapter implements DatabaseAdapter {
  readonly dbName: string
  readonly schema: AppSchema
  readonly migrations?: SchemaMigrations

  readonly #session: Promise<SqliteSession>
  readonly #seen = new SeenRecords()
  #lastAnswer: Promise<unknown> = Promise.resolve()
  #checkpoint: ReturnType<typeof setTimeout> | undefined

  constructor({ dbName, schema, migrations, openSqlite }: SqliteAdapterOptions) {
    this.dbName = dbName
    this.schema = schema
    if (migrations) this.migrations = migrations
    this.#session = this.#setUp(openSqlite)
    // Every call fails with the set-up, so its own failure may go without a listener.
    this.#session.catch(() => {})
  }

  /** Settles when the database can be used, or never will be. */
  async whenReady(): Promise<void> {
    await this.#session
  }

  /** After the calls that have come by now. */
  async close(): Promise<void> {
    await this.#lastAnswer
    clearTimeout(this.#checkpoint)
    const session = await this.#session
    await session.close()
  }

  async #setUp(openSqlite: OpenSqlite): Promise<SqliteSession> {
    const connection = await openSqlite(this.dbName)
    try {
      const session = new SqliteSession(connection)
      await setUpSchema(session, this.schema, this.migrations)
      await session.execute(`pragma wal_autocheckpoint = ${MOST_LOG_PAGES}`)
      return session
    } catch (error) {
      await connection.close()
      throw error
    }
  }

  find(table: string, id: RecordId, callback: ResultCallback<CachedFindResult>): void {
    this.#answer(callback, async (session) => {
      if (this.#seen.has(table, id)) return id
      const [row] = await session.all(`select * from "${table}" where "id" = ?`, [id])
      return row && this.#recordOrId(table, row)
    })
  }

  query(query: SerializedQuery, callback: ResultCallback<CachedQueryResult>): void {
    this.#answer(callback, async (session) => {
      const rows = await fetchRows(session, query)
      return rows.map((row) => this.#recordOrId(query.table, row))
    })
  }

  queryIds(query: SerializedQuery, callback: ResultCallback<RecordId[]>): void {
    this.#answer(callback, async (session) => idsOf(await fetchRows(session, query)))
  }

  unsafeQueryRaw(query: SerializedQuery, callback: ResultCallback<SqliteRow[]>): void {
    this.#answer(callback, async (session) => [...(await fetchRows(session, query))])
  }

  count(query: SerializedQuery, callback: ResultCallback<number>): void {
    this.#answer(callback, async (session) => {
      const [row] = await session.all(...encodeQuery(query, true))
      return Number(row?.count)
    })
  }

  batch(operations: BatchOperation[], callback: ResultCallback<void>): void {
    // Encoded now: the records go on changing while the batch waits for its turn.
    const writes = encodeWrites(operations, this.schema)
    this.#answer(callback, async (session) => {
      const statements: Statement[] = []
      for (const write of writes) {
        const statement = await write.statement(session)
        if (statement) statements.push(statement)
      }
      await session.write(statements)
      for (const write of writes) this.#remember(write)
      this.#checkpointWhenQuiet()
    })
  }

  getDeletedRecords(table: string, callback: ResultCallback<RecordId[]>): void {
    this.#answer(callback, async (session) =>
      idsOf(await session.all(`select "id" from "${table}" where "_status" = 'deleted'`)),
    )
  }

  destroyDeletedRecords(table: string, ids: RecordId[], callback: ResultCallback<void>): void {
    this.batch(
      ids.map((id) => ['destroyPermanently', table, id]),
      callback,
    )
  }

  unsafeResetDatabase(callback: ResultCallback<void>): void {
    this.#answer(callback, async (session) => {
      await emptyTables(session)
      this.#seen.clear()
    })
  }

  unsafeExecute(work: UnsafeExecuteOperations, callback: ResultCallback<void>): void {
    this.#answer(callback, async (session) => {
      if ('sqls' in work) {
        return session.writeOneByOne(work.sqls)
      }
      if ('sqlString' in work) {
        return session.transaction(() => session.execute(work.sqlString))
      }
      throw new Error('This database runs SQL only')
    })
  }

  getLocal(key: string, callback: ResultCallback<string | undefined>): void {
    this.#answer(callback, async (session) => {
      const [row] = await session.all('select "value" from "local_storage" where "key" = ?', [key])
      return row && String(row.value)
    })
  }

  setLocal(key: string, value: string, callback: ResultCallback<void>): void {
    this.#answer(callback, (session) =>
      session.run('insert or replace into "local_storage" ("key", "value") values (?, ?)', [
        key,
        value,
      ]),
    )
  }

  removeLocal(key: string, callback: ResultCallback<void>): void {
    this.#answer(callback, (session) =>
      session.run('delete from "local_storage" where "key" = ?', [key]),
    )
  }

  unsafeLoadFromSync(_jsonId: number, callback: ResultCallback<never>): void {
    callback({ error: new Error('Rows from the server are written through batches') })
  }

  provideSyncJson(jsonId: number, _json: string, callback: ResultCallback<void>): void {
    this.unsafeLoadFromSync(jsonId, callback)
  }

  #answer<Answer>(
    callback: ResultCallback<Answer>,
    work: (session: SqliteSession) => Promise<Answer>,
  ): void {
    const answer = this.#lastAnswer.then(() => this.#session).then(work)
    this.#lastAnswer = answer.catch(() => {})
    answer.then(
      (value) => callback({ value }),
      (error) => callback({ error }),
    )
  }

  /**
   * SQLite writes to a log and copies it into the file once it is long: by itself at every second sale, with
   * the customer waiting twice as long. So it is copied while nobody writes. The first write behind that begins
   * the log anew and waits for the disk once more, so this one is made here, too: it changes nothing.
   */
  #checkpointWhenQuiet(): void {
    clearTimeout(this.#checkpoint)
    this.#checkpoint = setTimeout(() => {
      // What can't be copied now stays in the log.
      const ignore = () => {}
      this.#answer(ignore, (session) =>
        session.execute(
          `pragma wal_checkpoint(passive); pragma user_version = ${this.schema.version}`,
        ),
      )
    }, QUIET_MS)
  }

  #recordOrId(table: string, row: SqliteRow): RawRecord | RecordId {
    const id = String(row.id)
    if (this.#seen.has(table, id)) return id
    this.#seen.add(table, id)
    return sanitizedRaw(row, schemaOfTable(this.schema, table))
  }

  #remember({ table, created, removed }: EncodedWrite): void {
    for (const id of created) this.#seen.add(table, id)
    for (const id of removed) this.#seen.remove(table, id)
  }
}

function fetchRows(session: SqliteSession, query: SerializedQuery): Promise<readonly SqliteRow[]> {
  return session.all(...encodeQuery(query))
}

function idsOf(rows: readonly SqliteRow[]): RecordId[] {
  return rows.map((row) => String(row.id))
}
