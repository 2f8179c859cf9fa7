import { openDatabaseAsync, type SQLiteStatement } from 'expo-sqlite'
import type { SqliteConnection, SqliteRow, SqliteStatement } from './connection'

/** SQLite of the device and, as WebAssembly in a worker, of the browser. */
export async function openExpoSqlite(databaseName: string): Promise<SqliteConnection> {
  const database = await openDatabaseAsync(`${databaseName}.db`)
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
