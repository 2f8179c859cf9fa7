import { groupBy } from '@corvane/shared/records'
import type { AppSchema, RawRecord, TableSchema } from '@nozbe/watermelondb'
import type { BatchOperation } from '@nozbe/watermelondb/adapters/type'
import type { SqliteSession, Statement } from './session'

/** Changes of one kind that follow each other in one table. They are written together, from one JSON list. */
export interface EncodedWrite {
  readonly table: string
  readonly created: readonly string[]
  readonly removed: readonly string[]
  /** What is to be run, if anything. Asked before the first write of the batch. */
  statement(session: SqliteSession): Promise<Statement | undefined>
}

/**
 * Keeps the order of the changes within each table: a batch may destroy a record and create it again under the
 * same id. Between tables the order means nothing, and the lines of a sale take turns with what they move.
 */
export function encodeWrites(
  operations: readonly BatchOperation[],
  schema: AppSchema,
): readonly EncodedWrite[] {
  const byTable = groupBy(operations, ([, table]) => table)
  return [...byTable.values()].flatMap((ofTable) => encodeRuns(ofTable, schema))
}

function encodeRuns(
  operations: readonly BatchOperation[],
  schema: AppSchema,
): readonly EncodedWrite[] {
  const writes: EncodedWrite[] = []
  let start = 0
  for (let end = 1; end <= operations.length; end++) {
    if (operations[start]?.[0] === operations[end]?.[0]) continue
    writes.push(encodeGroup(operations.slice(start, end), schema, start === 0))
    start = end
  }
  return writes
}

/** The statement that stores new rows, and its one value. */
export function encodeInsert(
  table: TableSchema,
  records: readonly RawRecord[],
): readonly [sql: string, rows: string] {
  return [insertSql(table), encodeRows(records, table)]
}

export function schemaOfTable(schema: AppSchema, table: string): TableSchema {
  const tableSchema = schema.tables[table]
  if (tableSchema === undefined) throw new Error(`The schema has no table ${table}`)
  return tableSchema
}

function encodeGroup(
  group: readonly BatchOperation[],
  schema: AppSchema,
  isFirstOfTable: boolean,
): EncodedWrite {
  const [first] = group
  if (first === undefined) throw new Error('A group of changes has at least one')
  const [kind, table] = first
  const tableSchema = schemaOfTable(schema, table)

  const ids = group.map(([, , record]) => (typeof record === 'string' ? record : record.id))
  if (kind === 'markAsDeleted' || kind === 'destroyPermanently') {
    const removal = REMOVALS[kind](table)
    const removed = JSON.stringify(ids)
    return { table, created: [], removed: ids, statement: async () => [removal, [removed]] }
  }
  const records = group.flatMap(([, , record]) => (typeof record === 'string' ? [] : record))
  const rows = encodeRows(records, tableSchema)
  if (kind === 'update') {
    const statement = async (session: SqliteSession) => {
      // Behind another change of the table, nobody knows yet what the rows will differ in.
      const changed = isFirstOfTable
        ? await findChangedColumns(session, tableSchema, rows)
        : allColumns(tableSchema)
      return changed.length > 0 ? ([updateSql(tableSchema, changed), [rows]] as const) : undefined
    }
    return { table, created: [], removed: [], statement }
  }
  const insert = insertSql(tableSchema)
  return { table, created: ids, removed: [], statement: async () => [insert, [rows]] }
}

const REMOVALS = {
  markAsDeleted: (table: string) =>
    `update "${table}" set "_status" = 'deleted' where "id" in (select value from json_each(?))`,
  destroyPermanently: (table: string) =>
    `delete from "${table}" where "id" in (select value from json_each(?))`,
}

/**
 * Only the columns in which a row differs from the stored one are set: SQLite writes every index of a column
 * that is set, even to the value that it has. That is more than half of the pages that a sale's balances take.
 */
async function findChangedColumns(
  session: SqliteSession,
  table: TableSchema,
  rows: string,
): Promise<readonly string[]> {
  const [differences] = await session.all(differencesSql(table), [rows])
  return allColumns(table).filter((name) => differences?.[name])
}

function encodeRows(records: readonly RawRecord[], { columnArray }: TableSchema): string {
  const names = columnArray.map((column) => column.name)
  return JSON.stringify(records.map((record) => rowValues(record, names)))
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

/** For each column, whether any of the rows changes it. */
function differencesSql(table: TableSchema): string {
  const differences = allColumns(table).map(
    (name, position) => `max("${name}" is not fields->>${position}) as "${name}"`,
  )
  return `${INCOMING} select ${differences.join(', ')} from incoming cross join "${table.name}" on "id" = fields->>0`
}

function updateSql(table: TableSchema, changed: readonly string[]): string {
  const columns = allColumns(table)
  const assignments = changed.map(
    (name) => `"${name}" = incoming.fields->>${columns.indexOf(name)}`,
  )
  return `${INCOMING} update "${table.name}" set ${assignments.join(', ')} from incoming where "${table.name}"."id" = incoming.fields->>0`
}
