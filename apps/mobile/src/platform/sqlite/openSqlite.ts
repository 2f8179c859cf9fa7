import { deleteDatabaseAsync, openDatabaseAsync, type SQLiteStatement } from 'expo-sqlite'
import {
  type DeleteSqlite,
  fileOf,
  makeDurable,
  type OpenSqlite,
  type SqliteRow,
  type SqliteStatement,
} from './connection'

export const openSqlite: OpenSqlite = async (databaseName) => {
  const database = await openDatabaseAsync(fileOf(databaseName))
  return makeDurable({
    execute: (sql) => database.execAsync(sql),
    prepare: async (sql) => wrapStatement(await database.prepareAsync(sql)),
    close: () => database.closeAsync(),
  })
}

export const deleteSqlite: DeleteSqlite = (databaseName) =>
  deleteDatabaseAsync(fileOf(databaseName))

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
