import type { Database } from '@nozbe/watermelondb'
import type { OpenSqlite, SqliteConnection } from '../../platform/sqlite/connection'
import { MOBILE_MODEL_CLASSES } from '../models'
import { openDatabase } from '../openDatabase'
import { ensurePlannerStats } from '../plannerStats'
import { schema } from '../schema'
import { median } from './compare'

/** A big shop's file as readers find it, with a connection for bare SQL beside them. */
export async function openBigShop(
  openSqlite: OpenSqlite,
  name: string,
): Promise<{ readonly database: Database; readonly connection: SqliteConnection }> {
  let connection: SqliteConnection | undefined
  const database = await openDatabase({
    name,
    schema,
    modelClasses: MOBILE_MODEL_CLASSES,
    openSqlite: async (path) => {
      connection = await openSqlite(path)
      return connection
    },
  })
  if (!connection) throw new Error('The database is open without a connection')
  await ensurePlannerStats(database, { reason: 'benchmark', log: console })
  return { database, connection }
}

/** Milliseconds that the work takes, half of the times at least. */
export async function medianTime(rounds: number, work: () => Promise<unknown>): Promise<number> {
  const times: number[] = []
  for (let round = 0; round < rounds; round++) {
    const start = performance.now()
    await work()
    times.push(performance.now() - start)
  }
  return median(times)
}
