/** Values beside the tables that stay when the database is emptied for its next user. */

import { parseStoredJson } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { fetchSqlRows } from '../projections/projectionRows'
import { LASTING_KEY_PREFIX } from './setUp'

/** All whose keys begin so, in a single question. One that can't be read counts as missing. */
export async function readLastingValues(
  database: Database,
  keyPrefix: string,
): Promise<ReadonlyMap<string, unknown>> {
  const prefix = LASTING_KEY_PREFIX + keyPrefix
  const sql = 'select "key", "value" from "local_storage" where "key" >= ? and "key" < ?'
  const rows = await fetchSqlRows(database, sql, [prefix, `${prefix}${LAST_CHARACTER}`])
  return new Map(
    rows.map(({ key, value }) => [
      String(key).slice(LASTING_KEY_PREFIX.length),
      parseStoredJson(String(value)),
    ]),
  )
}

const LAST_CHARACTER = '\u{10ffff}'

/** All in one step; undefined removes a value. */
export function writeLastingValues(
  database: Database,
  values: readonly (readonly [key: string, value: unknown])[],
): Promise<void> {
  return database.adapter.unsafeExecute({
    sqls: values.map(([key, value]) =>
      value === undefined
        ? ['delete from "local_storage" where "key" = ?', [LASTING_KEY_PREFIX + key]]
        : [
            'insert or replace into "local_storage" ("key", "value") values (?, ?)',
            [LASTING_KEY_PREFIX + key, JSON.stringify(value)],
          ],
    ),
  })
}

export function removeLastingValues(database: Database, keyPrefix: string): Promise<void> {
  const prefix = LASTING_KEY_PREFIX + keyPrefix
  const sql = 'delete from "local_storage" where substr("key", 1, ?) = ?'
  return database.adapter.unsafeExecute({ sqls: [[sql, [prefix.length, prefix]]] })
}
