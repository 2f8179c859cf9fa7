/** The one database of the running application, for code that nobody hands it to. */

import type { Database } from '@nozbe/watermelondb'
import { SqliteAdapter } from './objectLayer/adapter'

let instance: Database | undefined

export function setDatabaseInstance(database: Database | undefined): void {
  instance = database
}

export function peekDatabase(): Database | undefined {
  return instance
}

export function getDatabase(): Database {
  if (instance) return instance
  throw new Error('[Database] Database not initialized. Wait for DatabaseProvider ready state.')
}

export function databaseSupportsUnsafeSqlQuery(database: Database): boolean {
  return database.adapter.underlyingAdapter instanceof SqliteAdapter
}
