/** For tests of how SQLite finds rows. */

import type { Database } from '@nozbe/watermelondb'
import { buildInitialPullHeldIndexes, createMissingIndexes } from './heldIndexes'
import { ensurePlannerStats } from './plannerStats'
import { fetchSqlRows } from './projections/projectionRows'
import { openTestDatabase } from './testDatabase'

/** As a device is after its first pull, which writes without indexes and builds them at the end. */
export async function openPulledDatabase(): Promise<Database> {
  const shop = await openTestDatabase()
  await ensurePlannerStats(shop, { reason: 'bootstrap', log: console })
  const drops = buildInitialPullHeldIndexes(shop.schema).map(({ dropSql }) => dropSql)
  await shop.adapter.unsafeExecute({ sqlString: drops.join(';') })
  await createMissingIndexes(shop, console)
  await ensurePlannerStats(shop, { reason: 'first_pull', log: console })
  return shop
}

/** In the order in which SQLite enters them. */
export async function indexesUsedBy(
  database: Database,
  sql: string,
  values: readonly (string | number)[] = [],
): Promise<readonly string[]> {
  const steps = await fetchSqlRows(database, `explain query plan ${sql}`, values)
  return steps.flatMap(
    ({ detail }) => /USING (?:COVERING )?INDEX (\w+)/.exec(`${detail}`)?.[1] ?? [],
  )
}
