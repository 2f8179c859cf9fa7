/** Rows as the server writes them itself. */

import type { SyncedTable } from '@corvane/shared/sync'
import type { NewRow } from '../accounts/sharedRows'

type FieldName<Column extends string> = Column extends `${infer Word}_${infer Rest}`
  ? `${Word}${Capitalize<FieldName<Rest>>}`
  : Column

type Fields<Columns> = {
  readonly [Name in keyof Columns as FieldName<Name & string>]: Columns[Name]
}

/** The demo shop's have times of their own. */
export type Row<Table extends SyncedTable> = Fields<NewRow<Table>> & {
  readonly id: string
  readonly createdAt: number
}

export type Rows = { readonly [Table in SyncedTable]?: readonly Row<Table>[] }
