import { snakeToCamel } from '@corvane/shared/records'
import { type Columns, isTime } from '@corvane/shared/sync'
import { type Collection, Model, type RawRecord } from '@nozbe/watermelondb'
import type { RecordFields } from './schema/columns'
import { TABLES, type TableName } from './schema/tables'

/** A table's record: `billNo` holds the column `bill_no`. */
export type RecordOf<Table extends TableName> = Model & RecordFields<(typeof TABLES)[Table]>

export type RecordClass<Table extends TableName> = Omit<typeof Model, 'prototype' | 'table'> & {
  readonly table: Table
  new (collection: Collection<Model>, raw: RawRecord): RecordOf<Table>
}

/** Of a row that is being written. Unlike `Object.assign` it knows the names of the fields. */
export function setFields<Row extends Model>(
  row: Row,
  ...fields: readonly { readonly [Field in keyof Row]?: Row[Field] | undefined }[]
): void {
  Object.assign(row, ...fields)
}

/** Of each column, worked out once: a sale asks for a thousand of them. */
export const FIELD_OF_COLUMN: ReadonlyMap<string, string> = new Map(
  Object.values(TABLES)
    .flatMap(Object.keys)
    .map((column) => [column, snakeToCamel(column)]),
)

/** The class of a table's records, with one field for each column. */
export function recordClass<Table extends TableName>(table: Table): RecordClass<Table>
export function recordClass(table: TableName): typeof Model {
  class TableRecord extends Model {
    static override table = table
  }
  for (const [column, declared] of Object.entries<Columns[string]>(TABLES[table])) {
    const field = isTime(declared) ? timeField(column) : plainField(column)
    Object.defineProperty(TableRecord.prototype, FIELD_OF_COLUMN.get(column) ?? column, field)
  }
  return TableRecord
}

function plainField(column: string): PropertyDescriptor & ThisType<Model> {
  return {
    get() {
      return this._getRaw(column)
    },
    set(value) {
      this._setRaw(column, value)
    },
  }
}

function timeField(column: string): PropertyDescriptor & ThisType<Model> {
  return {
    get() {
      const time = this._getRaw(column)
      return typeof time === 'number' ? new Date(time) : null
    },
    set(date: Date | null) {
      this._setRaw(column, date?.getTime() ?? null)
    },
  }
}
