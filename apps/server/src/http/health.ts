import { setTimeout } from 'node:timers/promises'
import type { FastifyInstance } from 'fastify'
import type { Database } from '../database/database'
import { hasRoom } from '../database/diskRoom'
import { failure, success } from './envelope'

/** Devices give up after 1.5 s; an answer that the database is down should reach them before. */
const DATABASE_TIMEOUT = 1_000
/** One that only waits for its turn is at work. */
const TURN_TIMEOUT = 300

/** Every device asks every few seconds, so questions share one statement and leave no log line. */
export function addHealthRoute(
  http: FastifyInstance,
  database: Database,
  /** Where the server writes. */
  dataFolder: string,
): void {
  let check: Promise<boolean> | undefined
  let wasUp = true
  let answeredAt = Date.now()

  async function isUp(): Promise<boolean> {
    const answer = await findProblem(database, () => {
      answeredAt = Date.now()
    })
    // A full disk still reads, but what devices send would be refused again and again.
    const problem = answer ?? ((await hasRoom(dataFolder)) ? null : DISK_FULL)
    // It is at work for somebody, and devices that took it for gone would stop sending.
    const isBusy = problem === LATE && Date.now() - answeredAt < (database.patience ?? 0)
    if (isBusy) return true
    if (problem && wasUp) http.log.error({ err: problem }, 'The server can store nothing')
    wasUp = !problem
    return wasUp
  }

  http.get('/health', async (_request, reply) => {
    check ??= isUp().finally(() => {
      check = undefined
    })
    reply.header('cache-control', 'no-store')
    if (await check) return success({ database: 'up' })
    return reply.code(503).send(failure('SERVICE_UNAVAILABLE'))
  })
}

const LATE = new Error('The database gave no answer in time')
const DISK_FULL = new Error('The disk with the data folder is full')

async function findProblem(database: Database, hearAnswer: () => void): Promise<unknown> {
  const timeout = setTimeout(database.patience ? TURN_TIMEOUT : DATABASE_TIMEOUT, LATE, {
    ref: false,
  })
  const answer = database.query('select 1').then(
    () => {
      hearAnswer()
      return null
    },
    (error: unknown) => error,
  )
  return Promise.race([answer, timeout])
}
