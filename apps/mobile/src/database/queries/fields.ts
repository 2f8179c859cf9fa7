/**
 * Reads rows without making records of them: a record costs about twenty times as much, and the object layer
 * keeps it. For all that is only shown, counted or compared.
 */

import { sqlText } from '@corvane/shared/ledger'
import { camelToSnake } from '@corvane/shared/records'
import { type Model, Q, type Query } from '@nozbe/watermelondb'
import encodeQuery from '@nozbe/watermelondb/adapters/sqlite/encodeQuery'
import type { TableName } from '../schema/tables'
import { type ListedValues, uniqueNonEmptyStrings } from './chunks'

/** Some fields of a record, with times in milliseconds. */
export type FieldsOf<Row, Field extends keyof Row> = {
  readonly [Name in Field]: Exclude<Row[Name], Date> | (Date extends Row[Name] ? number : never)
}

/** `rest` may order and cut the rows by what the object layer has no words for. */
export async function fetchFields<Row extends Model, Field extends keyof Row & string>(
  query: Query<Row>,
  fields: readonly Field[],
  rest = '',
): Promise<readonly FieldsOf<Row, Field>[]> {
  const { collection } = query
  const columns = fields.map((field) => `"${camelToSnake(field)}" as "${field}"`)
  const [rowsSql, values] = encodeQuery(query.serialize())
  const sql = `select ${columns.join(', ')} from (${rowsSql}) ${rest}`
  const rows = await collection.query(Q.unsafeSqlQuery(sql, values)).unsafeFetchRaw()
  const booleans = fields.filter(
    (field) => collection.schema.columns[camelToSnake(field)]?.type === 'boolean',
  )
  if (booleans.length === 0) return rows
  return rows.map((row) => ({
    ...row,
    ...Object.fromEntries(booleans.map((field) => [field, row[field] === 1])),
  }))
}

/** Takes any number of values in one query, which then can't be observed. */
export function isAnyOf(table: TableName, column: string, values: ListedValues): Q.Clause {
  const list = sqlText(JSON.stringify(uniqueNonEmptyStrings(values)))
  return Q.unsafeSqlExpr(`"${table}"."${column}" in (select value from json_each(${list}))`)
}
