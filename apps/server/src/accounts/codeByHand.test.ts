import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { makeTemporaryPlace, type TemporaryPlace } from '../database/temporaryPlace'
import { addCodeByHandRoute, signCodeRequest } from './codeByHand'
import { startTestServer, type TestServer } from './testServer'

let place: TemporaryPlace
let server: TestServer

beforeAll(async () => {
  place = await makeTemporaryPlace()
  server = await startTestServer((http, database) =>
    addCodeByHandRoute(http, database, place.dataFolder),
  )
})

afterAll(async () => {
  await server.close()
  await place.remove()
})

it('a folder that no server uses stays as it is', async () => {
  const unused = join(place.dataFolder, 'unused')
  await expect(signCodeRequest(unused)).rejects.toThrow('CORVANE_DATA')
  expect(existsSync(unused)).toBe(false)
})

it('only who can read the data folder gets the code that opens a shop, whatever strangers have guessed', async () => {
  const phone = '13900000001'
  await server.database.execute(
    `insert into attempt values ('any code for ${phone}', 30, now() + interval '1 day')`,
  )
  const path = await signCodeRequest(place.dataFolder)
  const strangerPath = path.replace(/proof=./, (start) =>
    start.endsWith('A') ? 'proof=B' : 'proof=A',
  )
  for (const refused of ['/sign-in-code', strangerPath]) {
    expect(await server.ask('POST', refused, { body: { phone } })).toMatchObject({ status: 404 })
  }
  expect(await server.ask('POST', path, { body: { phone: '12' } })).toMatchObject({ status: 400 })

  const given = await server.ask('POST', path, { body: { phone: '139 0000 0001' } })
  const body = { phone, ...Object(given.data) }
  const registered = await server.ask('POST', '/api/auth/sms/register', { body })
  expect(registered).toMatchObject({ status: 200, data: { user: { phone } } })
})
