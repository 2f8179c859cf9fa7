/** Two devices have sold the same parked sale. Nothing is voided by itself: who sold it reads the numbers of both. */

import { readSoldAs, type SyncChanges } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { uniqueStrings } from '../../database/projections/unique'
import { fetchInFieldChunks } from '../../database/queries/chunks'
import { rememberDiscardedWork } from './discardedWork'
import { runSyncMutationWrite } from './mutations/writer'
import type { DiscardedWork } from './withdrawal'

/** Before the changes are stored: afterwards nobody could tell who sold it here. */
export async function rememberSoldTwice(
  database: Database,
  { sales_drafts: parked }: SyncChanges,
  userId: string,
): Promise<void> {
  const sold = new Map(
    [...(parked?.created ?? []), ...(parked?.updated ?? [])].map((row) => [
      row.id,
      readSoldAs(row.summary_json),
    ]),
  )
  if (sold.size === 0) return
  const here = await fetchInFieldChunks(database, 'sales_drafts', 'id', [...sold.keys()])
  const works = here
    .filter(({ deletedBy }) => deletedBy === userId)
    .flatMap(({ id, summaryJson, syncStatus }): readonly DiscardedWork[] => {
      const known = readSoldAs(summaryJson)
      // What was sent from here may be lost: the server was put back to a backup.
      const billNos = uniqueStrings([
        ...(sold.get(id) ?? []),
        ...(syncStatus === 'synced' ? known : []),
      ])
      const isNews = billNos.length > Math.max(1, known.length)
      return isNews ? [{ what: 'sold_twice', table: 'sales_drafts', name: billNos.join('、') }] : []
    })
  await runSyncMutationWrite(database, () => rememberDiscardedWork(database, works))
}
