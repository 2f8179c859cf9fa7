import type { Database } from '@nozbe/watermelondb'
import { expect } from 'vitest'
import { databaseSupportsUnsafeSqlQuery } from '../database/instance'

/** For `describe.each`: the same database, once as it is and once as one that takes no SQL of ours. */
export const ENGINES: readonly (readonly [string, (database: Database) => Database])[] = [
  ['in SQL', (database) => database],
  ['in memory', withoutRawSql],
]

function withoutRawSql(database: Database): Database {
  const adapter = Object.create(database.adapter, { underlyingAdapter: { value: {} } })
  const masked = Object.create(database, { adapter: { value: adapter } })
  expect(databaseSupportsUnsafeSqlQuery(masked)).toBe(false)
  return masked
}
