/** Database files as older versions of the application left them, for tests of the upgrade. */

import {
  type AppSchema,
  appSchema,
  type ColumnSchema,
  type TableSchema,
  tableSchema,
} from '@nozbe/watermelondb'
import type { MigrationStep } from '@nozbe/watermelondb/Schema/migrations'
import type { SqliteConnection } from '../../platform/sqlite/connection'
import { openNodeSqlite } from '../../platform/sqlite/nodeSqlite'
import { SqliteAdapter } from '../objectLayer/adapter'
import { schema } from '../schema'
import { migrations } from './index'

/** Creates a database as a new device did at that version. It stays open for the upgrade. */
export async function createOlderFile(version: number): Promise<SqliteConnection> {
  const connection = await openNodeSqlite(':memory:')
  await setUp(connection, schemaOfVersion(version))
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

function schemaOfVersion(version: number): AppSchema {
  const later = stepsWhere((toVersion) => toVersion > version)
  const done = stepsWhere((toVersion) => toVersion <= version)
  const tables = Object.values(schema.tables)
    .filter(({ name }) => !later.some((step) => creates(step, name)))
    .map((table) => withoutLaterColumns(table, later))
  const indexes = done.flatMap((step) =>
    step.type === 'sql' && /^CREATE \w*\s?INDEX/.test(step.sql) ? [step.sql] : [],
  )
  return appSchema({
    version,
    tables: version < 11 ? withUnits(tables) : tables,
    unsafeSql: (sql) => sql + indexes.join(''),
  })
}

function stepsWhere(wanted: (toVersion: number) => boolean): readonly MigrationStep[] {
  return migrations.sortedMigrations
    .filter(({ toVersion }) => wanted(toVersion))
    .flatMap(({ steps }) => steps)
}

function creates(step: MigrationStep, table: string): boolean {
  return step.type === 'create_table' && step.schema.name === table
}

function withoutLaterColumns(table: TableSchema, later: readonly MigrationStep[]): TableSchema {
  const added = later.flatMap((step) =>
    step.type === 'add_columns' && step.table === table.name ? step.columns : [],
  )
  const columns = table.columnArray.filter(({ name }) => !added.some((one) => one.name === name))
  return tableSchema({ name: table.name, columns: columns.map((one) => ofItsTime(table, one)) })
}

/** A migration adds this index by itself. */
function ofItsTime(table: TableSchema, column: ColumnSchema): ColumnSchema {
  const isCategory = table.name === 'products' && column.name === 'category_id'
  return isCategory ? { ...column, isIndexed: false } : column
}

/** Products had free-text units once. */
function withUnits(tables: readonly TableSchema[]): TableSchema[] {
  const unitId: ColumnSchema = { name: 'unit_id', type: 'string', isOptional: true }
  const isDeleted: ColumnSchema = { name: 'is_deleted', type: 'boolean' }
  return [
    tableSchema({ name: 'units', columns: [isDeleted] }),
    ...tables.map(({ name, columnArray }) =>
      tableSchema({ name, columns: name === 'products' ? [...columnArray, unitId] : columnArray }),
    ),
  ]
}
