/** For browser tests: what a new version of the application changes for a device that is at work. */

import { readdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Page } from '@playwright/test'
import { PRODUCT_HEAD_UNIQUE_INDEX_CREATE_SQL } from '../../database/schema/indexes'
import { find } from './insidePage'

/** The same application under other addresses: those of the build before are gone from the server. */
export async function releaseAnew(webRoot: string): Promise<void> {
  const files = await readdir(webRoot, { recursive: true })
  for (const file of files) {
    const path = join(webRoot, file)
    if (/\.(br|gz)$/.test(file)) await rm(path)
    if (!/\.(js|html)$/.test(file)) continue
    await writeFile(path, withOtherHashes(await readFile(path, 'utf8')))
    await rename(path, withOtherHashes(path))
  }
}

function withOtherHashes(text: string): string {
  return text.replace(/(?<=-)[0-9a-f]{32}(?=\.js\b)/g, (hash) => [...hash].reverse().join(''))
}

/** As the version before had left it, which allowed a product to be there twice. */
export async function makeDatabaseOlder(page: Page): Promise<void> {
  const names = PRODUCT_HEAD_UNIQUE_INDEX_CREATE_SQL.map((sql) => /"(.+?)"/.exec(sql)?.[1])
  const sqlString = [
    ...names.map((name) => `drop index "${name}"`),
    'create table copies as select * from products',
    "update copies set id = 'copy-of-' || id, last_modified = 1",
    'insert into products select * from copies',
    'drop table copies',
    `update local_storage set value = 19 where key = '__watermelon_last_pulled_schema_version'`,
    'pragma user_version = 19',
  ].join(';')
  const instance = await find<typeof import('../../database/instance')>(page, 'getDatabase')
  await instance.evaluate(
    ({ getDatabase }, sql) => getDatabase().adapter.unsafeExecute({ sqlString: sql }),
    sqlString,
  )
}

/** Of the version that a page runs. */
export function readAddressOfCode(page: Page): Promise<string> {
  return page.evaluate(() => document.querySelector('script')?.src ?? '')
}

/** Whether this version opens without a network. */
export function isKept(page: Page, addressOfCode: string): Promise<boolean> {
  return page.evaluate(async (address) => {
    const kept = await (await caches.match('/'))?.text()
    return kept?.includes(new URL(address).pathname) ?? false
  }, addressOfCode)
}
