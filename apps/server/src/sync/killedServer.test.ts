/*
 * Runs a push in a child process that kills itself in the middle of its transaction, then opens
 * the same database here and sends the same request again. The child gets the place, the caller
 * and the request as JSON on its standard input, so both processes push exactly the same rows. The
 * tables are counted before and after the second push.
 */
import { spawnSync } from 'node:child_process'
import { expect, it } from 'vitest'
import { openDatabase } from '../database/openDatabase'
import { makeTemporaryPlace } from '../database/temporaryPlace'
import { openBusinesses } from './benchDevices'
import { pushChanges } from './testPush'
import { makeLargeCheck, pushOf } from './testRows'

const SKUS = 1_200

/** Dies as soon as the first lines are written. */
const PROGRAM = `
  import { json } from 'node:stream/consumers'
  import { openDatabase } from ${JSON.stringify(import.meta.resolve('../database/openDatabase.ts'))}
  import { pushChanges } from ${JSON.stringify(import.meta.resolve('./testPush.ts'))}
  const { place, caller, request } = await json(process.stdin)
  const database = await openDatabase(place)
  const dying = (sql) => ({
    ...sql,
    query: async (statement, values) => {
      const rows = await sql.query(statement, values)
      if (statement.includes('insert into inventory_check_details')) process.kill(process.pid, 'SIGKILL')
      return rows
    },
  })
  const transaction = (work) => database.transaction((sql) => work(dying(sql)))
  await pushChanges({ ...dying(database), transaction }, caller, request)`

it('a server that is killed while it stores a large stocktake has nothing of it, and takes it whole afterwards', async () => {
  const place = await makeTemporaryPlace()
  const [seller] = await openBusinesses(place, ['13800000001'])
  if (!seller) throw new Error('One business was wanted')
  const { caller } = seller
  const request = pushOf(makeLargeCheck(caller, SKUS))
  // This blocks until the child is gone, so two processes never have the database open together. A
  // child that finishes by itself gives null as its signal, and one that runs into the timeout
  // gives SIGTERM, so neither passes for the wanted death.
  const { signal } = spawnSync(
    process.execPath,
    ['--import', 'tsx', '--input-type=module', '--eval', PROGRAM],
    { input: JSON.stringify({ place, caller, request }), timeout: 100_000 },
  )
  expect(signal).toBe('SIGKILL')

  const database = await openDatabase(place)
  const count = async () => {
    const tables = ['inventory_checks', 'inventory_check_details', 'stock_movements']
    const counts = tables.map((table) => `(select count(*) from ${table}) as ${table}`)
    // The array turns into text with commas between its elements, which makes one row of three
    // columns.
    const [found] = await database.query(`select ${counts}`)
    return found
  }
  const before = await count()
  await pushChanges(database, caller, request)
  const after = await count()
  await database.close()
  await place.remove()
  expect(before).toEqual({ inventory_checks: 0, inventory_check_details: 0, stock_movements: 0 })
  expect(after).toEqual({
    inventory_checks: 1,
    inventory_check_details: SKUS,
    stock_movements: SKUS,
  })
})
