import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { openNodeSqlite } from '../../platform/sqlite/nodeSqlite'
import { createBigShop } from './createBigShop'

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
  await createBigShop(openNodeSqlite, name)
  return name
}
