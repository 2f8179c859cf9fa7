/** Database files as older versions of the application left them, for tests of the upgrade. */

import { type AppSchema, appSchema, tableSchema } from '@nozbe/watermelondb'
import type { SqliteConnection } from '../../platform/sqlite/connection'
import { openNodeSqlite } from '../../platform/sqlite/nodeSqlite'
import { SqliteAdapter } from '../objectLayer/adapter'
import { schema } from '../schema'
import { FIRST_TABLES } from './firstTables'
import { migrations } from './index'

const firstSchema = appSchema({
  version: 1,
  tables: FIRST_TABLES.trim()
    .split(/\n(?! )/)
    .map((line) => {
      const [name = '', ...columns] = line.split(/:?\s+/)
      return tableSchema({ name, columns: columns.map(readColumn) })
    }),
})

/** Creates a database as the first devices did, and takes it to that version. It stays open for the upgrade. */
export async function createOlderFile(version: number): Promise<SqliteConnection> {
  const connection = await openNodeSqlite(':memory:')
  await setUp(connection, firstSchema)
  await setUp(connection, { ...schema, version })
  return connection
}

/** What the application does with whatever file it finds, an empty one included. */
export async function bringUpToDate(connection: SqliteConnection): Promise<SqliteConnection> {
  await setUp(connection, schema)
  return connection
}

async function setUp(connection: SqliteConnection, wanted: AppSchema): Promise<void> {
  const openSqlite = async () => connection
  await new SqliteAdapter({ dbName: 'older', schema: wanted, migrations, openSqlite }).whenReady()
}

/** SQLite keeps no types, so that any will do. */
function readColumn(column: string) {
  return { name: column.replace('*', ''), type: 'number', isIndexed: column.endsWith('*') } as const
}
