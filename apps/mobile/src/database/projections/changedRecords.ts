/** The rows that a pull brings or a batch writes, as their projections' sources. */

import type { Model } from '@nozbe/watermelondb'
import { projectionInvalidationForRaw } from './engine/sources'
import type { ProjectionInvalidation, ProjectionKind, RawRow } from './engine/types'

/** By table. */
export type PulledChanges = Readonly<
  Record<
    string,
    {
      readonly created: readonly unknown[]
      readonly updated: readonly unknown[]
      readonly deleted: readonly string[]
    }
  >
>

/** Deleted rows are known by id alone: what they stood for must be read before they go. */
export function invalidationsOfPull(
  kind: ProjectionKind,
  changes: PulledChanges,
): readonly ProjectionInvalidation[] {
  return Object.entries(changes).flatMap(([table, { created, updated }]) =>
    invalidationsOf(
      kind,
      [...created, ...updated].filter(isRow).map((row) => ({ table, row })),
    ),
  )
}

export function invalidationsOfWrite(
  kind: ProjectionKind,
  records: readonly Model[],
): readonly ProjectionInvalidation[] {
  return invalidationsOf(
    kind,
    records.map((record) => ({ table: record.table, row: { ...record._raw } })),
  )
}

function invalidationsOf(
  kind: ProjectionKind,
  changes: readonly { readonly table: string; readonly row: RawRow }[],
): readonly ProjectionInvalidation[] {
  return changes.flatMap(({ table, row }) => {
    const invalidation = projectionInvalidationForRaw(table, row)
    return invalidation?.kind === kind ? [invalidation] : []
  })
}

function isRow(entry: unknown): entry is RawRow {
  return typeof entry === 'object' && entry !== null
}
