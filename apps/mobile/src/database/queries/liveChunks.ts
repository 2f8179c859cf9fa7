import type { Database, Q } from '@nozbe/watermelondb'
import { map, type Observable, of } from 'rxjs'
import { observeRows } from '../objectLayer/liveQueries'
import type { RecordOf } from '../recordClass'
import type { TableName } from '../schema/tables'
import { assertChunkBaseClausesSafe } from './chunkClauses'
import { fieldChunkConditions, type ListedValues, mergeRecordsByKey } from './chunks'

export interface FieldChunkObserveOptions<Table extends TableName> {
  readonly database: Database
  readonly table: Table
  readonly fieldName: string
  readonly ids: ListedValues
  readonly baseClauses?: readonly Q.Clause[] | undefined
  /** Without them any change of a row counts. */
  readonly observeColumns?: readonly string[] | undefined
  readonly mergeKey?: ((row: RecordOf<Table>) => string) | undefined
}

/** The rows whose field holds one of the ids, all of them at every change. */
export function observeFieldChunks$<Table extends TableName>({
  database,
  table,
  fieldName,
  ids,
  baseClauses = [],
  observeColumns,
  mergeKey,
}: FieldChunkObserveOptions<Table>): Observable<readonly RecordOf<Table>[]> {
  const [firstChunk, ...otherChunks] = fieldChunkConditions(fieldName, ids)
  if (firstChunk === undefined) return of([])
  assertChunkBaseClausesSafe(baseClauses)
  const queryChunk = (isOneOfChunk: Q.Where) =>
    database.get<RecordOf<Table>>(table).query(...baseClauses, isOneOfChunk)
  const queries = [queryChunk(firstChunk), ...otherChunks.map(queryChunk)] as const
  return observeRows(queries, observeColumns).pipe(map((rows) => mergeRecordsByKey(rows, mergeKey)))
}

/** For those who read the rows in their own way: only says that they changed. */
export function observeInvalidateOnFieldChunks$<Table extends TableName>(
  options: Omit<FieldChunkObserveOptions<Table>, 'mergeKey'>,
): Observable<void> {
  return observeFieldChunks$(options).pipe(map(() => undefined))
}
