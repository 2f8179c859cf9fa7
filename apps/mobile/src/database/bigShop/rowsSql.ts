/** SQL that makes up many rows at once: the same ones each time, and none of them passes through JavaScript. */

import { TABLES, type TableName } from '../schema/tables'

export const TENANT_ID = '5ca1ab1e-0000-4000-8000-000000000001'
export const USER_ID = '5ca1ab1e-0000-4000-8000-000000000002'

/** SQL expressions by column. Optional columns may be left out, and so may those with a usual value. */
type RowSql<Table extends TableName> = {
  readonly [Name in Exclude<keyof Columns<Table>, LeftOut<Table>>]: string
} & { readonly [Name in LeftOut<Table>]?: string }
type Columns<Table extends TableName> = (typeof TABLES)[Table]
type LeftOut<Table extends TableName> = OptionalColumn<Table> | (UsualColumn & keyof Columns<Table>)
type OptionalColumn<Table extends TableName> = {
  [Name in keyof Columns<Table>]: Columns<Table>[Name] extends `${string} optional${string}`
    ? Name
    : never
}[keyof Columns<Table>]
type UsualColumn = keyof ReturnType<typeof usualValues>

/** `number` tells the table's rows apart; `source` must offer it and, in a column `at`, the row's time. */
export function insertRows<Table extends TableName>(
  table: Table,
  number: string,
  row: RowSql<Table>,
  source: string,
): string {
  const given: Readonly<Record<string, string>> = { ...usualValues(table, number), ...row }
  const columns = Object.keys(TABLES[table]).filter((column) => Object.hasOwn(given, column))
  const names = ['id', '_status', '_changed', ...columns].map((name) => `"${name}"`)
  const values = [idOf(table, number), "'synced'", "''", ...columns.map((column) => given[column])]
  return `insert into "${table}" (${names.join(', ')}) select ${values.join(', ')} from ${source}`
}

function usualValues(table: TableName, number: string) {
  return {
    tenant_id: text(TENANT_ID),
    sequence: '1',
    event_type: "'created'",
    is_latest: '1',
    event_id: idOf(table, number, 'event'),
    is_pack_price: '0',
    operated_by: text(USER_ID),
    created_by: text(USER_ID),
    created_at: 'at',
    last_modified: 'at',
    is_deleted: '0',
  }
}

const ID_USES = ['row', 'event', 'business', 'line'] as const

/** Ids are as scattered as random ones, which is what they cost an index. */
export function idOf(
  table: TableName,
  number: string,
  use: (typeof ID_USES)[number] = 'row',
): string {
  const kind = Object.keys(TABLES).indexOf(table) * ID_USES.length + ID_USES.indexOf(use)
  const scattered = `(${number}) * 2654435761 & 4294967295`
  return `printf('%08x-${kind.toString(16).padStart(4, '0')}-4000-8000-%012x', ${scattered}, ${number})`
}

const PRIME = 2_147_483_647

/** From 0 to below `limit`. Another `topic` gives another number for the same row. */
export function chance(number: string, topic: number, limit: number): string {
  const seed = `((${number}) + ${topic * 7_919_777}) % ${PRIME}`
  return `((${seed}) * (${seed}) % ${PRIME} * 48271 % ${PRIME} % ${limit})`
}

/** 1, 2, 3 … in a column `number`. */
export function numbersTo(count: number): string {
  return `(with recursive counted(number) as (
    select 1 union all select number + 1 from counted limit ${count}
  ) select number from counted)`
}

/** Picks by position, from 0. */
export function pick(position: string, texts: readonly string[]): string {
  const cases = texts.map((value, index) => `when ${index} then ${text(value)}`)
  return `case ${position} ${cases.join(' ')} end`
}

export function yuan(cents: string): string {
  return `(${cents}) / 100.0`
}

export function text(value: string): string {
  return `'${value}'`
}
