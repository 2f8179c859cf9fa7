import { openDatabaseAsync, type SQLiteStatement } from 'expo-sqlite'
import type { SqliteConnection, SqliteRow, SqliteStatement } from './connection'

/** SQLite of the device and, as WebAssembly in a worker, of the browser. */
export async function openExpoSqlite(databaseName: string): Promise<SqliteConnection> {
  const database = await openDatabaseAsync(`${databaseName}.db`)
  // 16 MB, as in Node; the usual 2 MB don't hold a shop's indexes.
  await database.execAsync('pragma cache_size = -16000; pragma temp_store = memory')
  return {
    execute: (sql) => database.execAsync(sql),
    prepare: async (sql) => wrapStatement(await database.prepareAsync(sql)),
    close: () => database.closeAsync(),
  }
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
