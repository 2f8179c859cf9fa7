/** What of a sale can still come back. Voided exchanges don't count. */

import type { Database } from '@nozbe/watermelondb'
import { readLinesOfSale } from '../../bookkeeping/exchangesOfSale'
import type { BillKey } from '../../database/queries/versionedRows'

export interface LineLeft<Line> {
  readonly line: Line
  /** The pieces that can still come back. */
  readonly left: number
}

/** Lines of which nothing is left are missing. */
export async function readLinesLeftToReturn<Line extends { readonly id: string }>(
  database: Database,
  sale: BillKey,
  lines: readonly Line[],
): Promise<readonly LineLeft<Line>[]> {
  const ofSale = await readLinesOfSale(database, sale)
  const leftOf = new Map(ofSale.map(({ line: { id }, left }) => [id, left]))
  return lines.flatMap((line) => {
    const left = leftOf.get(line.id) ?? 0
    return left > 0 ? [{ line, left }] : []
  })
}
