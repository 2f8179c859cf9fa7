/** What a batch of prepared operations changes in the tables that feed the projections. */

import { groupBy } from '@corvane/shared/records'
import type { Database, Model } from '@nozbe/watermelondb'
import { fetchStoredRows } from '../../objectLayer/storedRows'
import { projectionScopeKey } from '../hintDocument'
import { uniqueBy } from '../unique'
import { type ChangedScopes, type TenantProjection, tenantKey } from './engine'
import {
  feedsProjectionAlike,
  LEDGER_TABLES,
  projectionInvalidationForRaw,
  projectionKindForSource,
} from './sources'
import type { ChangedRow, ProjectionHintScope, ProjectionInvalidation } from './types'

/** What a commit means for one projection. */
export interface ProjectionChanges extends ChangedScopes {
  /** Rows of the ledger: balances are adjusted by the difference that they make. */
  readonly ledgerChanges: readonly ChangedRow[]
  /** What something else has changed: these balances are added up anew. */
  readonly scopesToAddUp: readonly ProjectionHintScope[]
}

/**
 * Reads the values that the batch will replace; the records hold only the new ones. Called in the same tick
 * as the batch and ahead of it, so that SQLite answers first.
 */
export async function readChangedRows(
  database: Database,
  operations: readonly Model[],
): Promise<readonly ChangedRow[]> {
  // Noted now, since the batch clears what the records are prepared for.
  const changes = operations
    .filter((record) => projectionKindForSource(record.table) !== undefined)
    .map((record) => ({
      table: record.table,
      id: record.id,
      isNew: record._preparedState === 'create',
      // A row that is only marked as deleted stays in the file, and in all sums, until the server knows of it.
      after: record._preparedState === 'destroyPermanently' ? undefined : record._raw,
    }))
  const known = changes.filter(({ isNew }) => !isNew)
  const stored = new Map(
    await Promise.all(
      [...groupBy(known, ({ table }) => table)].map(async ([table, ofTable]) => {
        const ids = ofTable.map(({ id }) => id)
        return [table, await fetchStoredRows(database, table, ids)] as const
      }),
    ),
  )
  return changes.flatMap(({ table, id, isNew, after }) => {
    if (isNew) return { table, after }
    const before = stored.get(table)?.get(id)
    // What the file no longer has can't be changed in it.
    return before ? { table, before, after } : []
  })
}

/** Without `rows`, nobody knows what the batch has changed. */
export function changesOf(
  projection: TenantProjection & { readonly previous: { readonly isReady: boolean } },
  rows: readonly ChangedRow[] | undefined,
  invalidations: readonly ProjectionInvalidation[],
): ProjectionChanges {
  if (!rows) return { scopes: [], fullRebuild: true, ledgerChanges: [], scopesToAddUp: [] }
  // A commit without scopes breaks the hints of an outdated projection off, so there all rows count.
  const relevant = projection.previous.isReady ? rows.filter(changesProjection) : rows
  const ledger = LEDGER_TABLES[projection.kind]
  const ledgerChanges = relevant.filter(({ table }) => table === ledger)
  const otherRows = relevant.filter(({ table }) => table !== ledger)

  const ofProjection = (causes: readonly ProjectionInvalidation[]) =>
    causes.filter((invalidation) => tenantKey(invalidation) === tenantKey(projection))
  const fromLedger = ofProjection(ledgerChanges.flatMap(invalidationsOf))
  const others = ofProjection([...otherRows.flatMap(invalidationsOf), ...invalidations])
  return {
    scopes: scopesOf([...fromLedger, ...others]),
    fullRebuild: others.some(({ fullRebuild }) => fullRebuild),
    ledgerChanges,
    scopesToAddUp: scopesOf(others),
  }
}

function scopesOf(
  invalidations: readonly ProjectionInvalidation[],
): readonly ProjectionHintScope[] {
  const scopes = invalidations.flatMap((invalidation) => invalidation.scopes)
  return uniqueBy(scopes, projectionScopeKey)
}

/** A new price or a new name is no reason to touch a balance. */
function changesProjection({ table, before, after }: ChangedRow): boolean {
  return !before || !after || !feedsProjectionAlike(table, before, after)
}

/** Old and new values both count: a movement given to another SKU changes the stock of two. */
function invalidationsOf({ table, before, after }: ChangedRow): readonly ProjectionInvalidation[] {
  return [before, after].flatMap((row) => (row && projectionInvalidationForRaw(table, row)) ?? [])
}
