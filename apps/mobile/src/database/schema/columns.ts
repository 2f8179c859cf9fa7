import type { Column, ColumnKind, Columns } from '@corvane/shared/sync'
import type { ColumnSchema, ColumnType } from '@nozbe/watermelondb'

/** The columns in the object layer's terms. */
export function columnSchemas(columns: Columns): ColumnSchema[] {
  return Object.entries(columns).map(([name, column]) => ({
    name,
    type: storedType(column),
    isOptional: column.includes(' optional'),
    isIndexed: column.endsWith(' indexed'),
  }))
}

function storedType(column: Column): ColumnType {
  if (column.startsWith('text')) return 'string'
  return column.startsWith('boolean') ? 'boolean' : 'number'
}

/** A record's fields: the columns in camelCase, times as dates. */
export type RecordFields<Declared extends Columns> = {
  -readonly [Name in keyof Declared as CamelCase<Name>]: ValueOf<Declared[Name], Date>
}

/** A row of the object layer: the columns by their own names, times in milliseconds. */
export type StoredFields<Declared extends Columns> = {
  readonly [Name in keyof Declared]: ValueOf<Declared[Name], number>
}

type CamelCase<Name> = Name extends `${infer First}_${infer Rest}`
  ? `${First}${Capitalize<CamelCase<Rest>>}`
  : Name

type ValueOf<Declared extends Column, Time> =
  | KindValues<Time>[KindOf<Declared>]
  | (Declared extends `${string} optional${string}` ? null : never)

type KindOf<Declared extends Column> = Declared extends `${infer Kind extends ColumnKind} ${string}`
  ? Kind
  : Declared

interface KindValues<Time> {
  readonly text: string
  readonly number: number
  readonly boolean: boolean
  readonly time: Time
}
