import { constants } from 'node:fs'
import { access, mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { setImmediate } from 'node:timers/promises'
import type { PGlite, Transaction } from '@electric-sql/pglite'
import { errorCode, StartFailure } from '../startFailure'
import type { Database, Sql } from './database'
import { hasRoom } from './diskRoom'
import { openDurably } from './durablePostgres'
import { type FolderLock, lockFolder } from './folderLock'

/** PostgreSQL inside this process, with its files in the data folder. */
export async function openEmbedded(dataFolder: string): Promise<Database> {
  const files = join(dataFolder, 'database')
  await makeWritable(files)
  const lock = await lockFolder(dataFolder)
  if (!lock) {
    throw new StartFailure(
      'folder_in_use',
      `Another server already uses the data in ${dataFolder}.`,
    )
  }
  const postgres = await openFiles(files, lock)
  await measureTables(postgres)
  const housekeeping = keepHouse(postgres)
  const listeners: ((message: string) => void)[] = []
  const sql = sqlOver(postgres)
  return {
    ...sql,
    // Statements run in this very thread: without a pause between them, new connections and health checks
    // would wait until everybody else has been served.
    query: async (statement, values) => {
      await setImmediate()
      return sql.query(statement, values)
    },
    transaction: async (work) => {
      await setImmediate()
      return postgres.transaction((transaction) => work(sqlOver(transaction)))
    },
    // Nobody else shares these files.
    announce: async (message) => {
      for (const hear of listeners) hear(message)
    },
    listen: (hear) => {
      listeners.push(hear)
    },
    close: async () => {
      clearInterval(housekeeping)
      await postgres.close()
      await lock.release()
    },
  }
}

async function makeWritable(folder: string): Promise<void> {
  try {
    await mkdir(folder, { recursive: true, mode: 0o700 })
    await access(folder, constants.W_OK)
  } catch (error) {
    throw new StartFailure(
      'folder_unusable',
      `The data folder ${folder} can't be written (${errorCode(error)}); CORVANE_DATA names another.`,
      error,
    )
  }
}

async function openFiles(folder: string, lock: FolderLock): Promise<PGlite> {
  try {
    return await openDurably(folder)
  } catch (error) {
    await lock.release()
    if (!(await hasRoom(folder))) {
      throw new StartFailure(
        'folder_unusable',
        `The disk that holds ${folder} is full. Make room on it, but not in that folder, and start again.`,
        error,
      )
    }
    throw new StartFailure(
      'database_unusable',
      `The database in ${folder} can't be opened: its files are damaged or of another PostgreSQL version.`,
      error,
    )
  }
}

/** Of a table that was never measured PostgreSQL expects a row or none, and reads it once for each row of another. */
async function measureTables(postgres: PGlite): Promise<void> {
  const { rows } = await postgres.query(
    `select from pg_class where relkind = 'r' and relnamespace = current_schema()::regnamespace
       and reltuples < 0 and pg_relation_size(oid) > 0 limit 1`,
  )
  if (rows.length > 0) await postgres.exec('analyze')
}

const HOUSEKEEPING_INTERVAL = 5 * 60_000

/**
 * Embedded, PostgreSQL runs without the processes that clean up behind it: the places of old rows would stay taken,
 * its log of all changes grow for good, and a start after a crash repeat every one of them.
 */
function keepHouse(postgres: PGlite): NodeJS.Timeout {
  const cleanUp = async () => {
    const { rows } = await postgres.query(
      'select from pg_control_checkpoint() where pg_current_wal_lsn() - redo_lsn > 16 * 1024 * 1024',
    )
    if (rows.length === 0) return
    await postgres.exec('vacuum analyze')
    await postgres.exec('checkpoint')
  }
  const report = (error: unknown) => console.error('The database could not clean up.', error)
  return setInterval(() => cleanUp().catch(report), HOUSEKEEPING_INTERVAL).unref()
}

function sqlOver(connection: PGlite | Transaction): Sql {
  return {
    query: async <Row>(statement: string, values: readonly unknown[] = []) =>
      (await connection.query<Row>(statement, [...values])).rows,
    execute: async (statements) => {
      await connection.exec(statements)
    },
  }
}
