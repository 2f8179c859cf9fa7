/*
 * Lets createRelay talk to a real WebSocket server on the local machine. The server collects
 * binary messages as sound and answers the JSON ones: 'start' with 'ready' or an error depending
 * on the token, 'end' with everything collected. Each take thus runs through the whole exchange,
 * and speak turns its outcome into one promise.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { WebSocket, WebSocketServer } from 'ws'
import { createRelay } from './relayEngine'

/** The server, as far as the device knows it: it writes down all sounds and answers with them. */
let relay: WebSocketServer
beforeAll(async () => {
  // The relay engine opens sockets through the global WebSocket, so the one from ws takes its
  // place until the end of the tests.
  vi.stubGlobal('WebSocket', WebSocket)
  // Port 0 lets the system pick a free port; speak reads the real one from address().
  relay = new WebSocketServer({ host: '127.0.0.1', port: 0 })
  relay.on('connection', (socket) => {
    const answer = (message: object) => socket.send(JSON.stringify(message))
    let heard = ''
    socket.on('message', (data, isBinary) => {
      if (isBinary) {
        heard += String(data)
        return
      }
      const { type, token } = JSON.parse(String(data))
      if (type === 'end') answer({ type: 'final', text: heard })
      if (type === 'start' && token === 'mine') answer({ type: 'ready' })
      if (type === 'start' && token !== 'mine') {
        answer({ type: 'error', code: 'disabled', message: '' })
      }
    })
  })
  await new Promise((resolve) => relay.on('listening', resolve))
})
afterAll(() => {
  relay.close()
  vi.unstubAllGlobals()
})

function speak(token: string, sounds: readonly string[]) {
  const address = relay.address()
  const port = typeof address === 'object' ? address?.port : undefined
  const drop = vi.fn()
  const listen = createRelay(
    async (onSound) => {
      // Sounds arrive while the take is still being built, long before a socket exists, so all of
      // them go through its waiting list.
      for (const sound of sounds) onSound(new TextEncoder().encode(sound).buffer)
      return { stop: async () => {}, drop }
    },
    async () => ({ url: `ws://127.0.0.1:${port}`, token }),
  )
  return new Promise((resolve) => {
    const take = listen({ onEnd: resolve, onFailure: (reason) => resolve({ reason }) })
    // Let go at once: 'end' must still be held back until the waiting sounds have been sent.
    take.finish()
  })
}

it('sends all that was said, also before the server was ready, in pieces that it takes', async () => {
  // With 4,000 bytes at most, this sound travels as 4,000, 4,000 and 1,000, and the server joins
  // them again in order.
  const long = 'a'.repeat(9_000)
  expect(await speak('mine', ['two ', long, ' pieces'])).toBe(`two ${long} pieces`)
})

it('fails with the reason of the server', async () => {
  expect(await speak('stolen', ['two'])).toEqual({ reason: 'disabled' })
})
