/** What a batch of prepared operations changes in the tables that feed the projections. */

import type { Database, Model } from '@nozbe/watermelondb'
import { fetchStoredRows } from '../../objectLayer/storedRows'
import {
  feedsProjectionAlike,
  projectionInvalidationForRaw,
  projectionKindForSource,
  type RawRow,
} from './sources'
import type { ProjectionInvalidation } from './types'

export interface ChangedRow {
  readonly table: string
  /** Missing for a new row. */
  readonly before?: RawRow | undefined
  /** Missing for a removed row. */
  readonly after?: RawRow | undefined
}

/**
 * Reads the values that the batch will replace; the records hold only the new ones. Called in the same tick
 * as the batch and ahead of it, so that SQLite answers first.
 */
export async function readChangedRows(
  database: Database,
  operations: readonly Model[],
): Promise<readonly ChangedRow[]> {
  const changes = operations
    .filter((record) => projectionKindForSource(record.table) !== undefined)
    .map((record) => ({
      table: record.table,
      id: record.id,
      isNew: record._preparedState === 'create',
      after: isRemoved(record) ? undefined : record._raw,
    }))
  const known = changes.filter(({ isNew }) => !isNew)
  const tables = [...new Set(known.map(({ table }) => table))]
  const stored = await Promise.all(
    tables.map((table) => {
      const ofTable = known.filter((change) => change.table === table)
      return fetchStoredRows(
        database,
        table,
        ofTable.map(({ id }) => id),
      )
    }),
  )
  return changes.map(({ table, id, isNew, after }) => ({
    table,
    before: isNew ? undefined : stored[tables.indexOf(table)]?.get(id),
    after,
  }))
}

/** A new price or a new name is no reason to add up a ledger again. */
export function changesProjection({ table, before, after }: ChangedRow): boolean {
  return !before || !after || !feedsProjectionAlike(table, before, after)
}

/** Old and new values both count: a movement given to another SKU changes the stock of two. */
export function invalidationsOf({
  table,
  before,
  after,
}: ChangedRow): readonly ProjectionInvalidation[] {
  return [before, after].flatMap((row) => (row && projectionInvalidationForRaw(table, row)) ?? [])
}

function isRemoved({ _preparedState }: Model): boolean {
  return _preparedState === 'destroyPermanently' || _preparedState === 'markAsDeleted'
}
