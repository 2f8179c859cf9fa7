import { once } from 'node:events'
import { ENDPOINTS, parseStoredJson } from '@corvane/shared/records'
import websocket, { type WebSocket } from '@fastify/websocket'
import type { FastifyInstance } from 'fastify'
import { z } from 'zod'
import { readSession } from '../accounts/sessions'
import type { Database } from '../database/database'
import { errorCode } from '../startFailure'
import type { Hints } from './hints'

/** Closes the connection of whoever shows no token of a living session in time. */
export const NOT_SIGNED_IN = 4401

const GREETING_PATIENCE = 5_000
const HEARTBEAT = 30_000

const greetingSchema = z.object({ token: z.string() })

/**
 * A device opens a WebSocket and sends {"token": …}, as a browser can't set headers here. It gets
 * {"type": "ready"}, and from then on its user's hints.
 */
export function addHintRoutes(http: FastifyInstance, database: Database, hints: Hints): void {
  http.register(websocket, {
    options: { maxPayload: 4096 },
    errorHandler: (error, socket, request) => {
      // Messages that are too long or none at all: strangers would fill the log with them.
      if (!errorCode(error).startsWith('WS_ERR_')) request.log.error(error)
      socket.terminate()
    },
  })
  http.register(async (routes) => {
    const options = { websocket: true, config: { forAnyVersion: true } } as const
    routes.get(ENDPOINTS.hints.root, options, async (socket) => {
      const token = await readGreeting(socket)
      const member = token && (await readSession(database, token))
      if (!member) return socket.close(NOT_SIGNED_IN)
      if (socket.readyState !== socket.OPEN) return
      socket.once(
        'close',
        hints.connect(member.userId, { token, send: (hint) => socket.send(hint) }),
      )
      endWhenSilent(socket)
      socket.send(JSON.stringify({ type: 'ready' }))
    })
  })
}

async function readGreeting(socket: WebSocket): Promise<string | undefined> {
  const signal = AbortSignal.timeout(GREETING_PATIENCE)
  const [message] = await once(socket, 'message', { signal }).catch(() => [])
  const greeting = greetingSchema.safeParse(parseStoredJson(String(message)))
  return greeting.data?.token
}

/** Phones leave without a word; their connections would stay open for good. */
function endWhenSilent(socket: WebSocket): void {
  let isAlive = true
  socket.on('pong', () => {
    isAlive = true
  })
  const heartbeat = setInterval(() => {
    if (!isAlive) return socket.terminate()
    isAlive = false
    socket.ping()
  }, HEARTBEAT)
  socket.once('close', () => clearInterval(heartbeat))
}
