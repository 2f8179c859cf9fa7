/** What one version of a document or of a line says. */

import type { DocumentHeaderTable, DocumentLineTable } from '@corvane/shared/sync'
import type { Model } from '@nozbe/watermelondb'
import { FIELD_OF_COLUMN, type RecordOf } from '../recordClass'
import type { RecordFields } from '../schema/columns'
import { TABLES } from '../schema/tables'

export type DocumentTable = DocumentHeaderTable | DocumentLineTable

/** Everything that a document writes, its own row first. */
export type PreparedDocument = readonly [Model, ...Model[]]

/** Every column but those that the storage layer keeps. */
export type DocumentVersion<Table extends DocumentTable> = Readonly<
  Omit<RecordFields<(typeof TABLES)[Table]>, 'createdAt' | 'lastModified'>
>

export function snapshotVersion<Table extends DocumentTable>(
  table: Table,
  row: RecordOf<Table>,
): DocumentVersion<Table>
export function snapshotVersion(table: DocumentTable, row: object): object {
  return pickVersionFields(table, row)
}

const KEPT_BY_STORAGE = ['created_at', 'last_modified']

/** Whatever else the data carries (its lines, the id of an earlier version) is no part of a version. */
export function pickVersionFields(table: DocumentTable, data: object): object {
  const fields = Object.keys(TABLES[table])
    .filter((column) => !KEPT_BY_STORAGE.includes(column))
    .map((column) => FIELD_OF_COLUMN.get(column) ?? column)
  return Object.fromEntries(
    fields.flatMap((field) => {
      const value: unknown = Reflect.get(data, field)
      return value === undefined ? [] : [[field, value]]
    }),
  )
}
