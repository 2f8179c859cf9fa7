import pg from 'pg'
import { errorCode, StartFailure } from '../startFailure'
import { columnParsers } from './columnParsers'
import type { Database, Sql } from './database'
import { createMessages } from './postgresMessages'

/** Any PostgreSQL server, reached by its URL. */
export async function openPostgres(url: string): Promise<Database> {
  const pool = await connect(url)
  const { announce, listen, stop } = createMessages(url, pool)
  const sql = sqlOver(pool)
  return {
    ...sql,
    transaction: (work) => runTransaction(pool, work),
    reads: () => sql,
    announce,
    listen,
    close: async () => {
      await stop()
      await pool.end()
    },
  }
}

async function connect(url: string): Promise<pg.Pool> {
  try {
    const pool = new pg.Pool({
      connectionString: url,
      connectionTimeoutMillis: 10_000,
      // A database that vanished without a word fails the statements that wait for it.
      keepAlive: true,
      keepAliveInitialDelayMillis: 10_000,
      types: {
        getTypeParser: (type, format) =>
          columnParsers[type] ?? pg.types.getTypeParser(type, format),
      },
    })
    // A lost connection fails the statement that uses it. One that is lost while idle is replaced,
    // and would end this process if nobody listened.
    pool.on('error', () => {})
    pool.on('connect', (client) => client.on('error', () => {}))
    // Not every encoding has all that shops write.
    await pool.query("select '👗'")
    return pool
  } catch (error) {
    // Without the error as its cause: that one may hold the URL, and with it the password.
    const reason = error instanceof Error && error.message ? error.message : errorCode(error)
    throw new StartFailure(
      'database_unusable',
      `The database that DATABASE_URL names can't be used: ${reason}.`,
    )
  }
}

/** A server that vanishes in the middle of a push would keep its business's other devices waiting for hours. */
const BEGIN = "begin; set local idle_in_transaction_session_timeout = '1min'"

async function runTransaction<Result>(
  pool: pg.Pool,
  work: (sql: Sql) => Promise<Result>,
): Promise<Result> {
  const client = await pool.connect()
  try {
    await client.query(BEGIN)
    const result = await work(sqlOver(client))
    await commit(client)
    client.release()
    return result
  } catch (error) {
    const isUsable = await client.query('rollback').then(
      () => true,
      () => false,
    )
    client.release(!isUsable)
    throw error
  }
}

/** After a failed statement PostgreSQL answers a commit with a rollback, and not with an error. */
async function commit(client: pg.PoolClient): Promise<void> {
  const { command } = await client.query('commit')
  if (command !== 'COMMIT') throw new Error('A statement failed, so its transaction was undone')
}

function sqlOver(connection: pg.Pool | pg.PoolClient): Sql {
  return {
    query: async (statement, values = []) => (await connection.query(statement, [...values])).rows,
    execute: async (statements) => {
      await connection.query(statements)
    },
  }
}
