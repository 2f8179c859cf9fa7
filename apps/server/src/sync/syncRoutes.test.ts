/*
 * Asks the pull and push routes over HTTP, with one test server and one registered business for
 * all tests. The server gets hints that merely count announcements, which shows whether a push
 * would have been passed on to other devices. That counter and the stored rows outlive a single
 * test, so a new test that stores something before the counting one would upset its numbers.
 */
import { syncPullAnswerSchema } from '@corvane/shared/sync'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startTestServer, type TestServer } from '../accounts/testServer'
import { addSyncRoutes } from './syncRoutes'

let server: TestServer
let token: string
let announced = 0

beforeAll(async () => {
  // `announce` only counts, and `connect` answers with a function that does nothing.
  const hints = { announce: () => void announced++, connect: () => () => {} }
  server = await startTestServer((http, database) => addSyncRoutes(http, database, hints))
  token = (await server.register('13800000001')).token
})
afterAll(() => server.close())

/**
 * Valid requests as they stand; the cases below spread them and spoil one field at a time.
 */
const PULL = { schemaVersion: 20, lastPulledAt: null }
const PUSH = { schemaVersion: 20, lastPulledAt: 1, changes: {} }

it('the first pull brings what a new business begins with', async () => {
  const { status, data } = await server.ask('POST', '/api/sync/pull', { token, body: PULL })
  expect(status).toBe(200)
  const { changes } = syncPullAnswerSchema.parse(data)
  expect(Object.keys(changes)).toEqual(
    expect.arrayContaining(['tenants', 'shops', 'users', 'colors']),
  )
})

it.each([
  ['a stranger', 'pull', 401, 'AUTH_EXPIRED', { token: 'x', body: PULL }],
  ['a stranger', 'push', 401, 'AUTH_EXPIRED', { token: 'x', body: PUSH }],
  ['another shop', 'push', 403, 'AUTH_UNAUTHORIZED', { body: PUSH, headers: { 'x-shop-id': 'x' } }],
  [
    'an old device',
    'pull',
    426,
    'CLIENT_VERSION_TOO_OLD',
    { body: { ...PULL, schemaVersion: 16 } },
  ],
  [
    'an old device',
    'push',
    426,
    'CLIENT_VERSION_TOO_OLD',
    { body: { ...PUSH, schemaVersion: 16 } },
  ],
  [
    'a stale cursor',
    'pull',
    400,
    'E_SYNC_INVALID_PULL_CURSOR',
    { body: { ...PULL, cursor: 'e30' } },
  ],
  ['half a request', 'push', 400, 'VALIDATION_ERROR', { body: { changes: {} } }],
])('%s is refused a %s with %i %s', async (_, path, status, code, question) => {
  // `question` is spread last, so that a case with its own `token` replaces the valid one. The
  // others ask as the registered user.
  const answer = await server.ask('POST', `/api/sync/${path}`, { token, ...question })
  expect(answer).toMatchObject({ success: false, status, code })
})

it('tells the other devices of a push that stored something', async () => {
  const push = (changes: object) =>
    server.ask('POST', '/api/sync/push', { token, body: { ...PUSH, changes } })
  await push({})
  expect(announced).toBe(0)
  // A row with nothing but an id: the push is answered, but as nothing is stored, the counter has
  // to stay at 0.
  const unknown = { created: [{ id: 'x' }], updated: [], deleted: [] }
  await push({ shops: unknown })
  expect(announced).toBe(0)
  const { data } = await server.ask('POST', '/api/sync/pull', { token, body: PULL })
  const [color] = syncPullAnswerSchema.parse(data).changes.colors?.updated ?? []
  // A pulled colour serves as the pattern, so that the new row has all the fields of a real one
  // and differs only in id and name.
  const red = { ...color, id: '00000000-0000-4000-8000-000000000001', name: '大红' }
  await push({ colors: { created: [red], updated: [], deleted: [] } })
  expect(announced).toBe(1)
})

it('stores nothing of a device that is signed out while its push waits for others', async () => {
  const clerk = (await server.register('13800000002')).token
  const id = '00000000-0000-4000-8000-000000000002'
  const red = { created: [{ id, name: '大红', sortOrder: 1 }], updated: [], deleted: [] }
  // Has to be set up before the push is sent, as the logout is to happen while that push waits.
  server.whileNextWaits(() => server.ask('POST', '/api/auth/logout', { token: clerk }))
  const body = { ...PUSH, changes: { colors: red } }
  const { data } = await server.ask('POST', '/api/sync/push', { token: clerk, body })
  // This is what `refuseAll` answers: the row is held, not missing, and the stamp is 0.
  expect(data).toEqual({
    conflicts: [],
    replays: [],
    heldIds: { colors: [id] },
    missingIds: {},
    errorDetails: {},
    hasNews: false,
    lastStamp: 0,
  })
  // A query without columns still yields one entry for each row found, so an empty list proves
  // that there is none.
  expect(await server.database.query('select from colors where id = $1', [id])).toEqual([])
})

it('sends a page compressed to whoever takes it so', async () => {
  const request = (encoding: string) =>
    fetch(`${server.url}/api/sync/pull`, {
      method: 'POST',
      headers: {
        authorization: `Bearer ${token}`,
        'content-type': 'application/json',
        'accept-encoding': encoding,
      },
      body: JSON.stringify(PULL),
    })
  const [compressed, plain] = await Promise.all([request('gzip'), request('identity')])
  expect(compressed.headers.get('content-encoding')).toBe('gzip')
  expect(plain.headers.get('content-encoding')).toBeNull()
  // `fetch` has unpacked the gzip body by itself, so both can be read as JSON and must be equal.
  expect(await compressed.json()).toEqual(await plain.json())
})
