import type { AppSchema, Database, Model } from '@nozbe/watermelondb'
import type { SchemaMigrations } from '@nozbe/watermelondb/Schema/migrations'
import type { OpenSqlite } from '../platform/sqlite/connection'
import { SqliteAdapter } from './objectLayer/adapter'
import { GuardedDatabase } from './objectLayer/ownBatches'
import { projectionSourceTables } from './projections/engine/sources'

const GUARDED_TABLES = new Set([
  ...projectionSourceTables('inventory'),
  ...projectionSourceTables('partnerAccount'),
])

export interface DatabaseOptions {
  readonly name: string
  readonly schema: AppSchema
  readonly migrations?: SchemaMigrations
  readonly modelClasses: readonly (typeof Model)[]
  readonly openSqlite: OpenSqlite
}

/** Answers once the file is at the schema's version; fails when it can't be brought there. */
export async function openDatabase({
  name,
  modelClasses,
  ...options
}: DatabaseOptions): Promise<Database> {
  const adapter = new SqliteAdapter({ dbName: name, ...options })
  await adapter.whenReady()
  return new GuardedDatabase({ adapter, modelClasses: [...modelClasses] }, GUARDED_TABLES)
}

/** For a database that nobody uses yet: every later call fails. */
export async function closeDatabase({ adapter }: Database): Promise<void> {
  const { underlyingAdapter } = adapter
  if (underlyingAdapter instanceof SqliteAdapter) await underlyingAdapter.close()
}
