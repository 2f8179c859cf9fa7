/*
 * Runs the application's own bootstrap with key-value storage and services stubbed out, and
 * catches the connection on its way through.
 */
import type { OpenSqlite, SqliteConnection } from '../../platform/sqlite/connection'
import { bootstrapDatabase } from '../bootstrap'
import { SqliteSession } from '../objectLayer/session'

/** As the application opens its database, without its services. `bare` is for SQL past the application. */
export async function openShop(openSqlite: OpenSqlite, name: string) {
  const connections: SqliteConnection[] = []
  const { database } = await bootstrapDatabase({
    // The name that the bootstrap passes is ignored, so the caller's `name` decides which file is
    // opened.
    openSqlite: async () => {
      const connection = await openSqlite(name)
      connections.push(connection)
      return connection
    },
    keyValue: { removeMany: async () => {} },
    registerServices: () => {},
    log: { info: () => {}, warn: console.warn, error: console.error },
  })
  // Filled only during the bootstrap, so it can be read only after the await.
  const [connection] = connections
  if (!connection) throw new Error('The database is open without a connection')
  return { database, bare: new SqliteSession(connection) }
}
