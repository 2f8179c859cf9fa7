import type { AppSchema, RawRecord, TableSchema } from '@nozbe/watermelondb'
import type { BatchOperation } from '@nozbe/watermelondb/adapters/type'

/** One statement for neighbouring changes of one kind in one table. Its only value is `rows`, a JSON list. */
export interface EncodedWrite {
  readonly table: string
  readonly sql: string
  readonly rows: string
  readonly created: readonly string[]
  readonly removed: readonly string[]
}

/** Keeps the order of the changes: a batch may destroy a record and create it again under the same id. */
export function encodeWrites(
  operations: readonly BatchOperation[],
  schema: AppSchema,
): readonly EncodedWrite[] {
  const writes: EncodedWrite[] = []
  let start = 0
  for (let end = 1; end <= operations.length; end++) {
    if (belongTogether(operations[start], operations[end])) continue
    writes.push(encodeGroup(operations.slice(start, end), schema))
    start = end
  }
  return writes
}

export function schemaOfTable(schema: AppSchema, table: string): TableSchema {
  const tableSchema = schema.tables[table]
  if (tableSchema === undefined) throw new Error(`The schema has no table ${table}`)
  return tableSchema
}

function belongTogether(one?: BatchOperation, other?: BatchOperation): boolean {
  return one?.[0] === other?.[0] && one?.[1] === other?.[1]
}

function encodeGroup(group: readonly BatchOperation[], schema: AppSchema): EncodedWrite {
  const [first] = group
  if (first === undefined) throw new Error('A group of changes has at least one')
  const [kind, table] = first
  const tableSchema = schemaOfTable(schema, table)

  const ids = group.map(([, , record]) => (typeof record === 'string' ? record : record.id))
  const change = { table, created: [], removed: [] }
  switch (kind) {
    case 'create':
      return {
        ...change,
        sql: insertSql(tableSchema),
        rows: encodeRows(group, tableSchema),
        created: ids,
      }
    case 'update':
      return { ...change, sql: updateSql(tableSchema), rows: encodeRows(group, tableSchema) }
    case 'markAsDeleted':
      return { ...change, sql: markAsDeletedSql(table), rows: JSON.stringify(ids), removed: ids }
    case 'destroyPermanently':
      return { ...change, sql: destroySql(table), rows: JSON.stringify(ids), removed: ids }
  }
}

function encodeRows(group: readonly BatchOperation[], { columnArray }: TableSchema): string {
  const names = columnArray.map((column) => column.name)
  return JSON.stringify(
    group.map(([, , record]) => (typeof record === 'string' ? [record] : rowValues(record, names))),
  )
}

function rowValues(record: RawRecord, columnNames: readonly string[]): readonly unknown[] {
  const columns: Readonly<Record<string, unknown>> = record
  return [record.id, record._status, record._changed, ...columnNames.map((name) => columns[name])]
}

// The rows become binary JSON once, before their fields are read: twice as fast as reading them from text.
const INCOMING = 'with incoming as materialized (select jsonb(value) as fields from json_each(?))'

function allColumns({ columnArray }: TableSchema): readonly string[] {
  return ['id', '_status', '_changed', ...columnArray.map((column) => column.name)]
}

function insertSql(table: TableSchema): string {
  const columns = allColumns(table)
  const names = columns.map((name) => `"${name}"`).join(', ')
  const values = columns.map((_, position) => `fields->>${position}`).join(', ')
  return `${INCOMING} insert into "${table.name}" (${names}) select ${values} from incoming`
}

function updateSql(table: TableSchema): string {
  const assignments = allColumns(table)
    .map((name, position) => `"${name}" = incoming.fields->>${position}`)
    .slice(1)
  return `${INCOMING} update "${table.name}" set ${assignments.join(', ')} from incoming where "${table.name}"."id" = incoming.fields->>0`
}

function markAsDeletedSql(table: string): string {
  return `update "${table}" set "_status" = 'deleted' where "id" in (select value from json_each(?))`
}

function destroySql(table: string): string {
  return `delete from "${table}" where "id" in (select value from json_each(?))`
}
