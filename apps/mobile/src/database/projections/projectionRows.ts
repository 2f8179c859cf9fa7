/** Reads what SQL answers about a projection and its ledger, and tells whether the two agree. */

import { type Database, Q } from '@nozbe/watermelondb'

export type SqlRow = Readonly<Record<string, unknown>>

/** A caller that names a type of row vouches for its columns. */
export function fetchSqlRows<Row = SqlRow>(
  database: Database,
  sql: string,
  values: readonly (string | number)[],
): Promise<readonly Row[]> {
  // The object layer wants a table's name but hands the SQL on as it stands.
  return database
    .get('products')
    .query(Q.unsafeSqlQuery(sql, [...values]))
    .unsafeFetchRaw()
}

/** A value that is no number counts 0. A query that names its columns itself needs only the alias. */
export function readRowNumber(row: SqlRow, alias: string, column = alias): number {
  const number = Number(row[alias] ?? row[column])
  return Number.isFinite(number) ? number : 0
}

export function readRowString(row: SqlRow, alias: string, column = alias): string {
  return String(row[alias] ?? row[column] ?? '')
}

/** True when a row is missing, left over, doubled or wrong. */
export function projectionRowsRequireRebuild<Row>(
  expectedRows: readonly Row[],
  actualRows: readonly Row[],
  keyOf: (row: Row) => string,
  areEqual: (expected: Row, actual: Row) => boolean,
): boolean {
  const expectedByKey = new Map(expectedRows.map((row) => [keyOf(row), row]))
  const seen = new Set<string>()
  for (const actual of actualRows) {
    const key = keyOf(actual)
    const expected = expectedByKey.get(key)
    if (seen.has(key) || expected === undefined || !areEqual(expected, actual)) return true
    seen.add(key)
  }
  return seen.size !== expectedByKey.size
}
