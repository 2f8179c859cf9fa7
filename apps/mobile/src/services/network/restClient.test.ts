/*
 * Runs the REST client and the streaming post against a real HTTP server on this machine, while
 * secrets, key values and device settings come from a test module. Each test sets answer, which
 * the server calls after recording a request, and then looks at what was sent, how the caller's
 * promise ended or what became of the session. Before each test the records are emptied and the
 * clerk is signed in with token-a, so a test that needs another session has to change it first.
 */
import { createServer, type IncomingMessage, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { normalizeUserErrorMessage } from '../errors/userErrorMessage'
import { authEvents } from '../session/authEvents'
import { secureStorage } from '../session/credentials'
import { clerk, hostValues } from '../testDevice'
import { postStream } from './postStream'
import { apiClient, requestJson } from './restClient'
import { getLastSeenServerTime } from './serverTime'
import { provideSideEffectHandlers } from './sideEffects'

// Vitest moves these calls above the imports, so the modules under test load the replacements from
// the start.
vi.mock('../../platform/deviceSecrets', () => import('../testDevice'))
vi.mock('../../platform/keyValue', () => import('../testDevice'))
vi.mock('../../platform/runtimeConfigModule', () => import('../testDevice'))

const requests: IncomingMessage[] = []
let answer: RequestListener
const server = createServer((request, response) => {
  requests.push(request)
  answer(request, response)
})

/**
 * Clears the stored session in earnest, so later refusals meet the state that a finished wipe
 * leaves behind.
 */
const securityWipe = vi.fn(() => secureStorage.clearAll())
const forceUpgrade = vi.fn(async () => {})
provideSideEffectHandlers({ securityWipe, forceUpgrade })

beforeAll(async () => {
  // Port 0 lets the system choose a free port, which is known only once the server listens. Hence
  // the base address is set afterwards.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const { port } = server.address() as AddressInfo
  hostValues.apiBaseUrl = `http://127.0.0.1:${port}/`
})

afterAll(() => {
  // Requests that a test left without an answer would otherwise hold the server open.
  server.closeAllConnections()
  server.close()
})

beforeEach(async () => {
  requests.length = 0
  // Forgets the recorded calls but keeps the implementations, so securityWipe goes on clearing the
  // session.
  vi.clearAllMocks()
  await secureStorage.setAuthCredentials('token-a', clerk)
})

/**
 * Text goes out as it is, which allows an HTML page, and other values go out as JSON, so null is
 * sent as the word null.
 */
const answering =
  (status: number, body: unknown): RequestListener =>
  (_request, response) =>
    response.writeHead(status).end(typeof body === 'string' ? body : JSON.stringify(body))

const expired = answering(401, { code: 'AUTH_EXPIRED', message: '登录已过期' })
const disabled = answering(403, { code: 'AUTH_USER_DISABLED' })

const ask = (request = {}) => requestJson(apiClient, { url: '/api/sales', ...request })

it('says who asks and from which shop, whatever the caller sets; only the shop may be another one', async () => {
  // Each request overwrites it, so the check after both calls sees the body of the streaming post.
  let sent: unknown
  answer = async (request, response) => {
    sent = JSON.parse(await text(request))
    response.end('{"success":true}')
  }
  // The lower-case authorization shows that a forged header is replaced whatever its spelling.
  const headers = { authorization: 'Bearer forged', 'X-App-Version': '9.9', 'X-Shop-Id': 'shop-2' }
  const params = { q: '衬衫 & 裤', page: 2, shop: undefined }
  expect(await ask({ method: 'POST', params, body: { total: 5 }, headers })).toEqual({
    success: true,
  })
  await postStream('/api/ai/chat', { total: 5 }, { headers })

  expect(sent).toEqual({ total: 5 })
  // The undefined shop is left out of the address, and the Chinese text and the ampersand arrive
  // encoded.
  expect(new URL(requests[0]?.url ?? '', 'http://x').search).toBe(
    `?${new URLSearchParams({ q: '衬衫 & 裤', page: '2' })}`,
  )
  const stamped = {
    authorization: 'Bearer token-a',
    'x-app-platform': 'android',
    'x-app-version': '1.2.3',
    'x-app-version-code': '10203',
    'x-app-env': 'development',
    'content-type': 'application/json',
  }
  // The two requests differ in the shop: the REST client keeps the one the caller named, while
  // postStream sends the signed-in clerk's.
  expect(requests.map((request) => request.headers)).toMatchObject([
    { ...stamped, 'x-shop-id': 'shop-2' },
    { ...stamped, 'x-shop-id': clerk.shopId },
  ])
})

it('has ended an expired session when the caller hears of it, unless the request leaves it alone', async () => {
  answer = expired
  const listener = vi.fn()
  const unsubscribe = authEvents.on('sessionExpired', listener)

  // This request goes first because the ordinary one after it ends the session.
  await expect(ask({ skipSessionSideEffects: true })).rejects.toMatchObject({ status: 401 })
  expect(await secureStorage.getToken()).toBe('token-a')

  await expect(ask()).rejects.toMatchObject({ code: 'AUTH_EXPIRED', message: '登录已过期' })
  // Read right after the rejection and without polling, since the token must be gone by the time
  // the caller can react.
  expect(await secureStorage.getToken()).toBeUndefined()
  expect(listener).toHaveBeenCalledTimes(1)
  unsubscribe()
})

it.each([
  ['expired', 'token-a', expired],
  ['disabled', 'token-a', disabled],
  ['disabled at sign-in, with no token yet', undefined, disabled],
])('a late answer for one clerk (%s) leaves the next one signed in', async (_, token, refusing) => {
  if (!token) await secureStorage.clearAll()
  // Keeps the refusals back until the next clerk has signed in, so that they arrive while token-b
  // is stored.
  const held: (() => void)[] = []
  answer = (request, response) => held.push(() => refusing(request, response))
  const requested = Promise.allSettled([ask(), postStream('/api/ai/chat', {})])
  // Both requests must have reached the server before the clerk changes, or they might be sent for
  // the new session.
  await vi.waitFor(() => expect(held).toHaveLength(2))
  await secureStorage.clearAll()
  await secureStorage.setAuthCredentials('token-b', clerk)
  for (const send of held) send()
  const outcomes = await requested

  expect(outcomes.map(({ status }) => status)).toEqual(['rejected', 'rejected'])
  expect(await secureStorage.getToken()).toBe('token-b')
  expect(securityWipe).not.toHaveBeenCalled()
})

it('wipes once for all refusals of a disabled account, and tells the session even when that fails', async () => {
  answer = disabled
  const revoked = vi.fn()
  const unsubscribe = authEvents.on('accessRevoked', revoked)
  // Only the first wipe fails, and it clears nothing, so token-a is still there for the three
  // requests below.
  securityWipe.mockRejectedValueOnce(new Error('disk full'))
  await expect(ask()).rejects.toThrow('disk full')
  expect(revoked).toHaveBeenCalledTimes(1)

  await Promise.allSettled([ask(), ask(), ask()])
  // One call is the failed wipe, and the other serves all three refusals that came together.
  expect(securityWipe).toHaveBeenCalledTimes(2)
  expect(await secureStorage.getToken()).toBeUndefined()
  unsubscribe()
})

it('never sends the work of one session under the token of another', async () => {
  answer = answering(200, {})
  // The refusal carries the code of a cancelled request, for which the error handler shows no
  // alert.
  await expect(ask({ sessionToken: 'token-of-before' })).rejects.toMatchObject({
    code: 'ERR_CANCELED',
  })
  expect(requests).toEqual([])
  await ask({ sessionToken: 'token-a' })
  expect(requests).toHaveLength(1)
})

/**
 * Cuts the connection without an answer, whereas silent leaves it open until the client's own time
 * limit of 50 ms ends the request.
 */
const hangingUp: RequestListener = (request) => request.destroy()
const silent: RequestListener = () => {}

// The same HTML page gives two sentences: with status 200 it counts as a missing network, and with
// 502 as a failure of the service.
it.each([
  ['a broken line', hangingUp, {}, '网络不太稳定，请检查网络后重试'],
  ['no answer in time', silent, { timeoutMs: 50 }, '请求超时，请稍后重试'],
  [
    "the sign-in page of a shop's Wi-Fi",
    answering(200, '<html>'),
    {},
    '网络不太稳定，请检查网络后重试',
  ],
  ['a gateway without our server', answering(502, '<html>'), {}, '服务暂时不可用，请稍后重试'],
  ['a refusal in words', answering(400, { message: '库存不足' }), {}, '库存不足'],
  ['a refusal without words', answering(400, null), {}, '请稍后重试'],
])(
  '%s fails, keeps the session and has words for the user',
  async (_, listener, request, words) => {
    answer = listener
    const error = await ask(request).catch((failure: unknown) => failure)
    expect(error).toMatchObject({ sessionSideEffect: { kind: 'none' } })
    expect(normalizeUserErrorMessage(error).message).toBe(words)
  },
)

it("learns the time from the server's refusals too, and from nobody in its place", async () => {
  const refusingIn = (year: number, body: string): RequestListener => {
    // A Date header holds whole seconds, and the start of a year loses nothing by that.
    const date = new Date(Date.UTC(year, 0)).toUTCString()
    return (_request, response) => response.writeHead(502, { date }).end(body)
  }
  // The HTML page says 2100 and the JSON refusal 2099. The later expectation of 2099 shows that
  // the date of a page from somebody else doesn't count.
  answer = refusingIn(2100, '<html>')
  await expect(ask()).rejects.toThrow()
  answer = refusingIn(2099, '{}')
  await expect(ask()).rejects.toThrow()
  await vi.waitFor(() => expect(getLastSeenServerTime()).toBe(Date.UTC(2099, 0)))
})

it('gives up a request when its caller does', async () => {
  const controller = new AbortController()
  // Aborting from within the server's listener makes sure that the request is already under way.
  answer = () => controller.abort('logout')
  await expect(ask({ signal: controller.signal })).rejects.toMatchObject({ code: 'ERR_CANCELED' })
})

it('hands the policy of a refused version on, and does without an unreadable one', async () => {
  const tooOld = (data: unknown) => answering(426, { code: 'CLIENT_VERSION_TOO_OLD', data })
  answer = tooOld({ minVersion: '2.0' })
  await expect(ask()).rejects.toMatchObject({ status: 426 })
  // The word two is no version, so the handler is called with undefined, yet it is called, and the
  // caller still gets the 426.
  answer = tooOld({ minVersion: 'two' })
  await expect(ask()).rejects.toMatchObject({ status: 426 })
  expect(forceUpgrade.mock.calls).toEqual([[{ minVersion: '2.0' }], [undefined]])
})
