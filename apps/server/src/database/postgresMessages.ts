/** What servers that share a PostgreSQL database tell each other. */

import { once } from 'node:events'
import { setTimeout } from 'node:timers/promises'
import pg from 'pg'
import type { Database } from './database'

type Messages = Pick<Database, 'announce' | 'listen'> & { stop(): Promise<void> }

const CHANNEL = 'corvane'
const RECONNECT_PAUSE = 5_000

export function createMessages(url: string, pool: pg.Pool): Messages {
  const stopping = new AbortController()
  const listeners: Promise<void>[] = []
  return {
    announce: async (message) => {
      // Whoever is left hears of it by the clock.
      if (stopping.signal.aborted) return
      await pool.query('select pg_notify($1, $2)', [CHANNEL, message])
    },
    listen: (hear) => {
      listeners.push(keepListening(url, hear, stopping.signal))
    },
    stop: async () => {
      stopping.abort()
      await Promise.all(listeners)
    },
  }
}

/** A connection of its own: those of the pool change hands. */
async function keepListening(
  url: string,
  hear: (message: string) => void,
  signal: AbortSignal,
): Promise<void> {
  while (!signal.aborted) {
    const client = new pg.Client({ connectionString: url, keepAlive: true })
    client.on('notification', ({ payload = '' }) => hear(payload))
    // Without a listener a lost connection would end this process.
    client.on('error', () => {})
    try {
      await client.connect()
      await client.query(`listen ${CHANNEL}`)
      await once(client, 'end', { signal })
    } catch {
      // Lost, or not there yet: messages are only hints, and the next attempt comes soon.
    }
    await client.end().catch(() => {})
    await setTimeout(RECONNECT_PAUSE, undefined, { signal, ref: false }).catch(() => {})
  }
}
