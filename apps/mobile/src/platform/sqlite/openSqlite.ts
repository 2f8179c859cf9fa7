import type { OpenSqlite } from './connection'
import { openExpoSqlite } from './expoSqlite'

/**
 * A phone may lose power at any moment: with full synchronisation a committed sale is on the disk, and
 * the write-ahead log keeps that cheap.
 */
export const openSqlite: OpenSqlite = async (databaseName) => {
  const connection = await openExpoSqlite(databaseName)
  await connection.execute('pragma journal_mode = wal; pragma synchronous = full')
  return connection
}
