/**
 * What this device wrote and the server sends back was stored there, even if the answer to that push was lost. This has
 * to be known before conflicts are settled: a repair removes what counts as never sent.
 */

import type { SyncChanges } from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import { hasUnsentChanges } from '../../../database/objectLayer/unsentChanges'
import { storePulledPage } from './page'

export async function confirmReturnedRows(database: Database, changes: SyncChanges): Promise<void> {
  if (!(await hasUnsentChanges(database))) return
  const returned: SyncChanges = {}
  for (const [table, { created, updated }] of Object.entries(changes)) {
    const rows = [...created, ...updated]
    if (rows.length === 0 || !Object.hasOwn(database.schema.tables, table)) continue
    const neverSent = await database.get(table).query(Q.where('_status', 'created')).fetchIds()
    const ids = new Set(neverSent)
    const own = rows.filter(({ id }) => ids.has(id))
    if (own.length > 0) returned[table] = { created: [], updated: own, deleted: [] }
  }
  if (Object.keys(returned).length === 0) return
  await storePulledPage(database, { changes: returned, refetched: {}, areIndexesHeld: false })
}
