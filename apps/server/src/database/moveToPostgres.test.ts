/*
 * Moves a shop out of an embedded database in a temporary folder and checks that every row arrives
 * unchanged. The one test is a chain of stages, each relying on what the last one left in the
 * folder and in the target. `useFolder` opens the folder only for a single use, because `moveData`
 * has to open it itself.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Database } from './database'
import { movedMark, openEmbedded } from './embedded'
import { migrate } from './migrate'
import { moveData, refuseToLeaveShop } from './moveToPostgres'
import { openDatabase } from './openDatabase'
import { makeTemporaryPlace, type TemporaryPlace } from './temporaryPlace'

/** More than are copied at once, and a value of each type that a table has. */
const SHOP = `
  insert into tenants (id, name) values ('t', '云裳 "O''Neill" 👗');
  insert into customers (id, tenant_id, name, is_deleted, created_at)
    select number, 't', E'a\\\\b\\n' || number, false, 1798652966378 from generate_series(1, 2500) number;
  insert into sales_orders (id, final_amount) values ('s', 0.1::float8 + 0.2), ('empty', null);
  insert into account (user_id, phone, devices, created_at)
    values ('u', '13900000000', '{"a,b","{}"}', '2026-03-01T08:00:00.123456+08:00');
  insert into tenant_settings values ('t', '{"rate": 1.10, "words": ["红", null]}');
  insert into invitation (id, tenant_id, inviter_id, phone, name) values ('i', 't', 'u', '1', '');
  insert into invitation_shop values ('i', 's', 'r', true)`

let dataFolder: string
let place: TemporaryPlace
let target: Database

beforeAll(async () => {
  dataFolder = await mkdtemp(join(tmpdir(), 'corvane-'))
  await useFolder(async (database) => {
    await migrate(database)
    await database.execute(SHOP)
  })
  place = await makeTemporaryPlace()
  target = await openDatabase(place)
})

afterAll(async () => {
  await target.close()
  await place.remove()
  await rm(dataFolder, { recursive: true })
})

it('a shop goes on in an empty database with every row, and no longer in its folder', async () => {
  const before = await useFolder(readAll)
  const inUse = { reason: 'folder_in_use' }
  // The folder is still open here, and `moveData` opens it before it touches the target, which
  // therefore stays as it was.
  await useFolder(() => expect(moveData(dataFolder, target)).rejects.toMatchObject(inUse))

  // Somebody has started a server on it first.
  await migrate(target)
  // A row but no tenant: `hasShop` looks only at `tenants`, so this target still counts as free.
  await target.execute("insert into attempt values ('password', 1, now())")
  const places = { dataFolder, databaseUrl: 'postgres://shop' }
  await expect(refuseToLeaveShop(target, places)).rejects.toThrow('npm run move-to-postgres')

  await moveData(dataFolder, target)
  // The folder has no such row, and the comparison covers this table, too.
  await target.execute('delete from attempt')
  expect(await readAll(target)).toEqual(before)
  await refuseToLeaveShop(target, places)

  await expect(openEmbedded(dataFolder)).rejects.toThrow('DATABASE_URL')
  // With the mark in place the folder wouldn't open, and the check for a shop in the target would
  // never be reached.
  await rm(movedMark(dataFolder))
  await expect(moveData(dataFolder, target)).rejects.toThrow('has a shop already')
  expect(await useFolder(readAll)).toEqual(before)
})

async function useFolder<Result>(use: (database: Database) => Promise<Result>): Promise<Result> {
  const database = await openEmbedded(dataFolder)
  const result = await use(database)
  await database.close()
  return result
}

/** By table. */
async function readAll(database: Database): Promise<Readonly<Record<string, unknown>>> {
  // `applied_migration` is left out since its `applied_at` tells when each database was set up,
  // which differs.
  const tables = await database.query<{ readonly name: string }>(
    `select table_name as name from information_schema.tables
     where table_schema = 'public' and table_name <> 'applied_migration'`,
  )
  const all: Record<string, unknown> = {}
  for (const { name } of tables) {
    // Whole rows as text, sorted by that text, so the order in which they are stored doesn't
    // matter.
    all[name] = await database.query(`select one::text from ${name} one order by 1`)
  }
  return all
}
