/** Who writes most of a table does so without its indexes: they are cheaper to build once at the end. */

import type { AppSchema, Database } from '@nozbe/watermelondb'
import { fetchSqlRows } from './projections/projectionRows'
import {
  buildCreateCompositeIndexSql,
  buildDropCompositeIndexSql,
  MOBILE_DB_COMPOSITE_INDEXES,
} from './schema/indexes'

export interface HeldIndex {
  readonly name: string
  readonly table: string
  readonly columns: readonly string[]
  /** Can't be built while a product is there twice. */
  readonly isUnique: boolean
  readonly dropSql: string
  readonly createSql: string
}

/** All indexes of the schema. Those of a single column are the object layer's: same name, same form. */
export function buildInitialPullHeldIndexes(schema: AppSchema): readonly HeldIndex[] {
  const ofColumns = Object.values(schema.tables).flatMap(({ name: table, columnArray }) =>
    columnArray
      .filter(({ isIndexed }) => isIndexed)
      .map(({ name: column }) => {
        const name = `${table}_${column}`
        return {
          name,
          table,
          columns: [column],
          isUnique: false,
          dropSql: `drop index if exists "${name}"`,
          createSql: `create index if not exists "${name}" on "${table}" ("${column}")`,
        }
      }),
  )
  const composite = MOBILE_DB_COMPOSITE_INDEXES.map((index) => ({
    name: index.name,
    table: index.table,
    columns: index.columns.map((indexed) =>
      typeof indexed === 'string' ? indexed : indexed.column,
    ),
    isUnique: index.unique ?? false,
    dropSql: buildDropCompositeIndexSql(index),
    createSql: buildCreateCompositeIndexSql(index),
  }))
  return [...ofColumns, ...composite]
}

/** Those that the database lacks: somebody writes without them, or died while they did. */
export async function findMissingIndexes(database: Database): Promise<readonly HeldIndex[]> {
  const sql = "select name from sqlite_master where type = 'index'"
  const present = new Set((await fetchSqlRows(database, sql, [])).map(({ name }) => name))
  return buildInitialPullHeldIndexes(database.schema).filter(({ name }) => !present.has(name))
}

/**
 * An application that died in its first pull has left the database without them, and the next pull, which
 * builds them, may be days away: the shop sells offline until then.
 */
export async function createMissingIndexes(
  database: Database,
  log: Pick<Console, 'warn'>,
): Promise<void> {
  try {
    const missing = (await findMissingIndexes(database)).filter(({ isUnique }) => !isUnique)
    if (missing.length === 0) return
    const sqlString = missing.map(({ createSql }) => createSql).join(';')
    await database.adapter.unsafeExecute({ sqlString })
  } catch (error) {
    // On a full disk the shop must still be able to look up its sales, if slowly.
    log.warn('Missing indexes not built', error)
  }
}
