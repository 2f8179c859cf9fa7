import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { openNodeSqlite } from '../../platform/sqlite/nodeSqlite'
import { openTestDatabase } from '../testDatabase'
import { fillBigShop } from './fillBigShop'

let path: Promise<string> | undefined

/**
 * The database file of a big shop, over a gigabyte. All benchmarks of a run share it: filling it takes half
 * a minute.
 */
export function bigShopFile(): Promise<string> {
  path ??= createFile()
  return path
}

async function createFile(): Promise<string> {
  const folder = mkdtempSync(join(tmpdir(), 'corvane-big-shop-'))
  process.once('exit', () => rmSync(folder, { recursive: true }))

  const name = join(folder, 'shop.db')
  const connection = await openNodeSqlite(name)
  // Nothing to lose yet: no journal, no waiting for the disk, and a cache that holds the indexes.
  await connection.execute(
    'pragma journal_mode = delete; pragma journal_mode = off; pragma synchronous = off; pragma cache_size = -400000',
  )
  await fillBigShop(await openTestDatabase(name, async () => connection))
  await connection.close()
  return name
}
