/** The accounts' routes over real HTTP, for tests that also look into the database. */

import { parseAuthRegisterResponseData } from '@corvane/shared/records'
import type { FastifyInstance } from 'fastify'
import { z } from 'zod'
import type { Database } from '../database/database'
import { migrate } from '../database/migrate'
import { openDatabase } from '../database/openDatabase'
import { makeTemporaryPlace } from '../database/temporaryPlace'
import { createHttp } from '../http/createHttp'
import { addAccountRoutes } from './accountRoutes'
import type { SignedIn } from './signIn'
import { addSmsOutbox, SMS_OUTBOX_PATH } from './smsOutbox'

export interface TestServer extends OtherServer {
  readonly database: Database
  /** Asks for an SMS code and reads it where a developer would. */
  receiveCode(phone: string): Promise<string>
  /** A new user with a business of their own. */
  register(phone: string): Promise<SignedIn>
  /** Does this while the next change that is asked for waits for its turn. */
  whileNextWaits(work: () => Promise<unknown>): void
  /** A second server over the same database. */
  startAnother(): Promise<OtherServer>
}

export interface OtherServer {
  readonly url: string
  readonly ask: Ask
  close(): Promise<void>
}

/** The answer's envelope, with its status. */
type Ask = (method: string, path: string, question?: Question) => Promise<Answer>
export type AddRoutes = (http: FastifyInstance, database: Database) => void

export interface Question {
  readonly body?: unknown
  readonly token?: string
  readonly headers?: Readonly<Record<string, string>>
}

const envelopeSchema = z.object({
  success: z.boolean(),
  code: z.string().optional(),
  message: z.string().optional(),
  data: z.unknown().optional(),
})

export type Answer = z.infer<typeof envelopeSchema> & { readonly status: number }

/**
 * Starts the account routes and the caller's own over a database in a temporary place. Tables are
 * brought up to date before the server listens, so the first request finds them.
 */
export async function startTestServer(addRoutes: AddRoutes = () => {}): Promise<TestServer> {
  const place = await makeTemporaryPlace()
  const database = await openDatabase(place)
  await migrate(database)
  let happening: (() => Promise<unknown>) | undefined
  // The server gets this wrapped database, while tests hold the plain one: queries and
  // transactions a test makes itself never set off the waiting work.
  const awaited: Database = {
    ...database,
    transaction: async (work) => {
      const happens = happening
      // Forgotten before it runs: work that asks this server for a change comes through here
      // again, and would otherwise start itself anew without end.
      happening = undefined
      await happens?.()
      return database.transaction(work)
    },
  }
  const { url, ask, close } = await listen(awaited, addRoutes)

  async function receiveCode(phone: string): Promise<string> {
    // Clears such attempts for all phones, not just this one, so that earlier requests in a test
    // don't count against the next.
    await database.query("delete from attempt where subject like 'sms%'")
    await ask('POST', '/api/auth/sms/send', { body: { phone } })
    const page = await (await fetch(url + SMS_OUTBOX_PATH)).text()
    // The page has `13900000001</td><td><b>1234</b>`: `\D+` spans the tags and the group takes
    // 1234. The newest row stands first, so an older code for the same phone isn't picked up.
    return new RegExp(`${phone}\\D+(\\d{4})\\b`).exec(page)?.[1] ?? 'none'
  }

  return {
    url,
    database,
    ask,
    receiveCode,
    register: async (phone) => {
      const body = { phone, code: await receiveCode(phone) }
      return parseAuthRegisterResponseData(await ask('POST', '/api/auth/sms/register', { body }))
    },
    whileNextWaits: (work) => {
      happening = work
    },
    // It gets the plain database, so its changes don't set off the waiting work. Close it before
    // the first server, which takes the shared database away with it.
    startAnother: () => listen(database, addRoutes),
    close: async () => {
      // Requests end before the database they use, and the database before the place that holds
      // its files.
      await close()
      await database.close()
      await place.remove()
    },
  }
}

async function listen(database: Database, addRoutes: AddRoutes) {
  const http = createHttp()
  addAccountRoutes(http, database, addSmsOutbox(http), { recognisesSpeech: true })
  addRoutes(http, database)
  // Port 0 lets the system pick a free one, so servers can run side by side.
  const url = await http.listen({ host: '127.0.0.1', port: 0 })
  const ask: Ask = async (method, path, { body, token, headers } = {}) => {
    const answer = await fetch(url + path, {
      method,
      headers: {
        'content-type': 'application/json',
        ...(token && { authorization: `Bearer ${token}` }),
        ...headers,
      },
      ...(body !== undefined && { body: JSON.stringify(body) }),
    })
    // Throws when the answer isn't JSON in the envelope's shape.
    return { ...envelopeSchema.parse(await answer.json()), status: answer.status }
  }
  return { url, ask, close: () => http.close() }
}
