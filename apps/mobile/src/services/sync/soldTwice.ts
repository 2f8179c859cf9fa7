/** Two devices have sold the same parked sale. Nothing is voided by itself: who sold it reads the numbers of both. */

import { readSoldAs, type SyncChanges } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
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
  const sold = [...(parked?.created ?? []), ...(parked?.updated ?? [])]
    .map(({ id, summary_json: summary }) => ({ id, billNos: readSoldAs(summary) }))
    .filter(({ billNos }) => billNos.length > 1)
  if (sold.length === 0) return
  const ids = sold.map(({ id }) => id)
  const here = await fetchInFieldChunks(database, 'sales_drafts', 'id', ids)
  const known = new Map(
    here
      .filter(({ deletedBy }) => deletedBy === userId)
      .map(({ id, summaryJson }) => [id, readSoldAs(summaryJson).length]),
  )
  const works = sold
    .filter(({ id, billNos }) => billNos.length > (known.get(id) ?? billNos.length))
    .map(
      ({ billNos }): DiscardedWork => ({
        what: 'sold_twice',
        table: 'sales_drafts',
        name: billNos.join('、'),
      }),
    )
  await runSyncMutationWrite(database, () => rememberDiscardedWork(database, works))
}
