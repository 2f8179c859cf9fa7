import type { OpenSqlite } from './connection'
import { deleteExpoSqlite, openExpoSqlite } from './expoSqlite'

/**
 * A phone may lose power at any moment: with full synchronisation a committed sale is on the disk, and
 * the write-ahead log keeps that cheap.
 */
export const openSqlite: OpenSqlite = (databaseName) =>
  openExpoSqlite(databaseName, 'pragma journal_mode = wal; pragma synchronous = full')

export { deleteExpoSqlite as deleteSqlite }
