/** Values beside the tables that stay when the database is emptied for its next user. */

import type { Database } from '@nozbe/watermelondb'
import { localStorageKey } from '@nozbe/watermelondb/Database/LocalStorage'
import { LASTING_KEY_PREFIX } from './setUp'

/** Undefined for a key that has none. */
export function readLastingValue(database: Database, key: string): Promise<unknown> {
  return database.localStorage.get(localStorageKey<unknown>(LASTING_KEY_PREFIX + key))
}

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
