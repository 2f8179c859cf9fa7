/** For tests: what the server had at some moment, to be put back when it has more. */

import { isSyncTable, SYNCED_TABLES } from '@corvane/shared/sync'
import { rememberUnusedStamps } from '../../../../server/src/database/lostStamps'
import { writeRows } from '../../../../server/src/sync/rows/storedRows'
import type { TestDatabase } from '../../../../server/src/sync/testDatabase'
import type { TestDevice } from './testDevices'

/** Answers what puts the server back to this moment. */
export async function backUp(
  server: TestDatabase,
  { caller }: TestDevice,
): Promise<() => Promise<void>> {
  const { tenantId } = caller
  const tables = Object.keys(SYNCED_TABLES)
    .filter(isSyncTable)
    .filter((table) => table !== 'tenants')
  const rows = await Promise.all(
    tables.map(async (table) => [table, await server.readTable(caller, table)] as const),
  )
  const [clock] = await server.database.query<{ readonly last_stamp: number }>(
    'select last_stamp from tenant_clock where tenant_id = $1',
    [tenantId],
  )
  const unused = await server.database.query<{ readonly after: number; readonly until: number }>(
    'select after_stamp as after, until_stamp as until from unused_stamps where tenant_id = $1',
    [tenantId],
  )
  return async () => {
    // It may have been restarted since.
    const { database } = server
    for (const table of tables) {
      await database.query(`delete from ${table} where tenant_id = $1`, [tenantId])
    }
    await writeRows(database, new Map(rows))
    await database.query('update tenant_clock set last_stamp = $1 where tenant_id = $2', [
      clock?.last_stamp ?? 0,
      tenantId,
    ])
    await database.query('delete from unused_stamps where tenant_id = $1', [tenantId])
    for (const { after, until } of unused) {
      await database.query('insert into unused_stamps values ($1, $2, $3)', [
        tenantId,
        after,
        until,
      ])
    }
    await rememberUnusedStamps(database)
  }
}
