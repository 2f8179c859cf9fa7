import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type ConnectionEvents, createJPushClient, type JPushClient } from './jpushClient'

const HINT = '{"type":"sync_hint"}'

/** Each connection that was opened, as the server sees it. */
let connections: readonly (ConnectionEvents & { readonly sent: string[] })[]
let client: JPushClient
const heard = vi.fn()
const last = () => connections.at(-1) ?? expect.fail('No connection was opened')

beforeEach(() => {
  vi.useFakeTimers()
  heard.mockReset()
  connections = []
  client = createJPushClient({
    getToken: async () => 'token-of-li',
    connect: (events) => {
      const sent: string[] = []
      connections = [...connections, { ...events, sent }]
      return { send: (text) => sent.push(text), close: () => events.onClose() }
    },
  })
  client.addCustomMessageListener(heard)
  client.setAlias('u1')
})

afterEach(() => vi.useRealTimers())

async function greet() {
  last().onOpen()
  await vi.advanceTimersByTimeAsync(0)
  last().onMessage('{"type":"ready"}')
}

it('shows its token, hears the hints, and comes back after the server was away', async () => {
  await greet()
  expect(last().sent).toEqual(['{"token":"token-of-li"}'])
  last().onMessage(HINT)
  expect(heard.mock.calls).toEqual([[HINT]])

  last().onClose()
  await vi.advanceTimersByTimeAsync(1_000)
  last().onClose()
  await vi.advanceTimersByTimeAsync(1_999)
  expect(connections).toHaveLength(2)
  await vi.advanceTimersByTimeAsync(1)
  await greet()
  last().onMessage(HINT)
  expect(heard).toHaveBeenCalledTimes(2)
})

it('stays away after the sign-out', async () => {
  last().onClose()
  client.deleteAlias()
  await vi.advanceTimersByTimeAsync(120_000)
  expect(connections).toHaveLength(1)
})
