import type { OpenSqlite } from './connection'
import { deleteExpoSqlite, openExpoSqlite } from './expoSqlite'

export const openSqlite: OpenSqlite = (databaseName) => openExpoSqlite(databaseName)

export { deleteExpoSqlite as deleteSqlite }
