/*
 * Opens PostgreSQL within this process and wraps it as a Database. The folder is made writable,
 * checked for the mark of a move and locked before any database file is opened; closing undoes
 * this in reverse. Statements and transactions first give the event loop a turn, then share the
 * one connection, and finished transactions prompt the housekeeping to measure tables that have
 * grown. Whatever prevents a start that is foreseen here is thrown as a StartFailure, with a
 * reason and a sentence for whoever runs the server.
 */
import { constants, existsSync } from 'node:fs'
import { access, mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { setImmediate } from 'node:timers/promises'
import type { PGlite } from '@electric-sql/pglite'
import { errorCode, StartFailure } from '../startFailure'
import type { Database } from './database'
import { hasRoom } from './diskRoom'
import { openDurably } from './durablePostgres'
import { type FolderLock, lockFolder } from './folderLock'
import { keepHouse, measureTables } from './housekeeping'
import { shareConnection, sqlOver } from './sharedConnection'

const filesIn = (dataFolder: string) => join(dataFolder, 'database')

/**
 * A new database is built under another name and renamed when complete, so an interrupted creation
 * doesn't count as one.
 */
export const hasEmbedded = (dataFolder: string) =>
  existsSync(join(filesIn(dataFolder), 'PG_VERSION'))

/** An empty file, there once all has gone to another database. */
export const movedMark = (dataFolder: string) => join(filesIn(dataFolder), 'moved-to-postgres')

/** PostgreSQL inside this process, with its files in the data folder. */
export async function openEmbedded(dataFolder: string): Promise<Database> {
  const files = filesIn(dataFolder)
  // First, because it also creates the data folder itself, whose real path the lock needs.
  await makeWritable(files)
  refuseMoved(dataFolder)
  const lock = await lockFolder(dataFolder)
  if (!lock) {
    throw new StartFailure(
      'folder_in_use',
      `Another server already uses the data in ${dataFolder}.`,
    )
  }
  const postgres = await openFiles(files, lock)
  const housekeeping = keepHouse(postgres)
  const listeners: ((message: string) => void)[] = []
  const sql = sqlOver(postgres)
  const connection = shareConnection(postgres)
  return {
    ...sql,
    // Statements run in this very thread: without a pause between them, new connections and health checks
    // would wait until everybody else has been served.
    query: async (statement, values) => {
      await setImmediate()
      return sql.query(statement, values)
    },
    transaction: async (work, tenantId) => {
      await setImmediate()
      const result = await connection.transaction(work, tenantId)
      // Reached only if the transaction succeeded. Many in quick succession lead to one
      // measurement, as a timer that is already set stays.
      housekeeping.noteWrites()
      return result
    },
    reads: connection.reads,
    // Nobody else shares these files.
    announce: async (message) => {
      for (const hear of listeners) hear(message)
    },
    listen: (hear) => {
      listeners.push(hear)
    },
    // The order matters: cleaning that has begun still needs the database, and the lock must
    // outlast the last write, or another server could open files that are still changing.
    close: async () => {
      await housekeeping.stop()
      await postgres.close()
      await lock.release()
    },
  }
}

/** Half of the devices would go on with the old state, and nobody could bring the two together. */
function refuseMoved(dataFolder: string): void {
  const mark = movedMark(dataFolder)
  if (!existsSync(mark)) return
  throw new StartFailure(
    'setting_wrong',
    `The shop in ${dataFolder} has moved to PostgreSQL: DATABASE_URL must name its database.
To go back to the state before the move, and lose what came after it, remove ${mark}.`,
  )
}

export async function makeWritable(folder: string): Promise<void> {
  try {
    await mkdir(folder, { recursive: true, mode: 0o700 })
    // An existing folder passes mkdir whatever its permissions are, so writing is checked
    // separately.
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
    const postgres = await openDurably(folder)
    // Crashes and earlier runs may have left tables larger than their figures say, so they are
    // measured before the first request.
    await measureTables(postgres)
    return postgres
  } catch (error) {
    // Before anything else, as looking for room can fail too, and the caller gets no database
    // through which to release the lock.
    await lock.release()
    // A full disk and damaged files both end up here as a failed opening, so the room decides
    // which it was. With blocks of 4,096 bytes, 4,096 free ones are just enough and 4,095 are not.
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
