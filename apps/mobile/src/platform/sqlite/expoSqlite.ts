import { deleteDatabaseAsync, openDatabaseAsync, type SQLiteStatement } from 'expo-sqlite'
import type { DeleteSqlite, SqliteConnection, SqliteRow, SqliteStatement } from './connection'

/**
 * A device may lose power at any moment: with full synchronisation a committed sale is on the disk, and the
 * write-ahead log keeps that cheap. 16 MB of cache, as in Node: the usual 2 MB don't hold a shop's indexes.
 */
const SETTINGS = `
  pragma journal_mode = wal; pragma synchronous = full;
  pragma cache_size = -16000; pragma temp_store = memory`

/** SQLite of the device and, as WebAssembly in a worker, of the browser. */
export async function openExpoSqlite(
  databaseName: string,
  locking = '',
): Promise<SqliteConnection> {
  const database = await openDatabaseAsync(fileOf(databaseName))
  try {
    // The locking comes first: with the next setting SQLite already reads the file.
    await database.execAsync(`${locking} ${SETTINGS}`)
  } catch (error) {
    // The file may be damaged, and can't be deleted while it is open.
    await database.closeAsync()
    throw error
  }
  return {
    execute: (sql) => database.execAsync(sql),
    prepare: async (sql) => wrapStatement(await database.prepareAsync(sql)),
    close: () => database.closeAsync(),
  }
}

export const deleteExpoSqlite: DeleteSqlite = (databaseName) =>
  deleteDatabaseAsync(fileOf(databaseName))

function fileOf(databaseName: string): string {
  return `${databaseName}.db`
}

function wrapStatement(statement: SQLiteStatement): SqliteStatement {
  return {
    run: async (values) => void (await statement.executeAsync([...values])),
    all: async (values) => {
      const result = await statement.executeAsync<SqliteRow>([...values])
      return result.getAllAsync()
    },
    release: () => statement.finalizeAsync(),
  }
}
