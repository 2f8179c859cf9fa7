import { SYNCED_TABLES } from '@corvane/shared/sync'
import { AUXILIARY_TABLES } from './auxiliary'
import type { StoredFields } from './columns'
import { PROJECTION_TABLES } from './projections'

export const TABLES = {
  ...SYNCED_TABLES,
  ...PROJECTION_TABLES,
  ...AUXILIARY_TABLES,
}

export type TableName = keyof typeof TABLES

/** A row by its column names, as the object layer takes and keeps it. */
export type StoredRow<Table extends TableName> = StoredFields<(typeof TABLES)[Table]> & {
  readonly id: string
  readonly _status: 'synced' | 'created' | 'updated' | 'deleted'
  /** The columns changed since the row was last synchronised, joined by ",". */
  readonly _changed: string
}
