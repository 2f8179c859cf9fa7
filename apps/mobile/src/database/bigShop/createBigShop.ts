import type { OpenSqlite } from '../../platform/sqlite/connection'
import { MOBILE_MODEL_CLASSES } from '../models'
import { openDatabase } from '../openDatabase'
import { schema } from '../schema'
import { fillBigShop } from './fillBigShop'

/** Makes a database file of a big shop, and leaves it closed. */
export async function createBigShop(openSqlite: OpenSqlite, name: string): Promise<void> {
  const connection = await openSqlite(name)
  // Nothing to lose yet: no journal, no waiting for the disk, and a cache that holds the indexes.
  await connection.execute(
    'pragma journal_mode = delete; pragma journal_mode = off; pragma synchronous = off; pragma cache_size = -400000',
  )
  const database = await openDatabase({
    name,
    schema,
    modelClasses: MOBILE_MODEL_CLASSES,
    openSqlite: async () => connection,
  })
  await fillBigShop(database)
  await connection.close()
}
