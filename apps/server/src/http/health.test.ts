import { setTimeout } from 'node:timers/promises'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Database } from '../database/database'
import { openDatabase } from '../database/openDatabase'
import { makeTemporaryPlace, type TemporaryPlace } from '../database/temporaryPlace'
import { createHttp } from './createHttp'
import { addHealthRoute } from './health'

let place: TemporaryPlace
let database: Database

beforeAll(async () => {
  place = await makeTemporaryPlace()
  database = await openDatabase(place)
})

afterAll(() => place.remove())

it('is up only while the database answers, and logs the change, not each question', async () => {
  const lines: string[] = []
  const http = createHttp({ write: (line) => lines.push(line) })
  addHealthRoute(http, database, place.dataFolder)
  const ask = () => http.inject('/health')

  const up = await ask()
  expect(up.statusCode).toBe(200)
  expect(up.json()).toEqual({ success: true, data: { database: 'up' } })

  await database.close()
  const down = await Promise.all([ask(), ask(), ask()])
  expect(down.map((answer) => answer.statusCode)).toEqual([503, 503, 503])
  expect((await ask()).json()).toEqual({
    success: false,
    code: 'SERVICE_UNAVAILABLE',
    message: '服务暂时不可用',
  })
  expect(lines).toHaveLength(1)
})

it.each([
  ['a hanging database is down', 0, 503],
  ['one that a large push keeps busy is up', 10_000, 200],
])('says that %s before the devices give up on the answer', async (_, patience, statusCode) => {
  const http = createHttp({ write: () => {} })
  addHealthRoute(
    http,
    { ...database, patience, query: () => new Promise(() => {}) },
    place.dataFolder,
  )
  // Both clocks run in this process, so a busy machine delays them alike.
  const deviceGivesUp = setTimeout(1_500, 'the device gave up')
  const answer = await Promise.race([http.inject('/health'), deviceGivesUp])
  expect(answer).toMatchObject({ statusCode })
})
