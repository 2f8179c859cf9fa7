import { setTimeout } from 'node:timers/promises'
import type { FastifyInstance } from 'fastify'
import type { Database } from '../database/database'
import { failure, success } from './envelope'

/** Devices give up after 1.5 s; an answer that the database is down should reach them before. */
const DATABASE_TIMEOUT = 1_000

/** Every device asks every few seconds, so questions share one statement and leave no log line. */
export function addHealthRoute(http: FastifyInstance, database: Database): void {
  let check: Promise<boolean> | undefined
  let wasUp = true

  async function isUp(): Promise<boolean> {
    const problem = await findProblem(database)
    if (problem && wasUp) http.log.error({ err: problem }, 'The database stopped answering')
    wasUp = !problem
    return wasUp
  }

  http.get('/health', async (_request, reply) => {
    check ??= isUp().finally(() => {
      check = undefined
    })
    reply.header('cache-control', 'no-store')
    if (await check) return success({ database: 'up' })
    return reply.code(503).send(failure('SERVICE_UNAVAILABLE', '服务暂时不可用'))
  })
}

async function findProblem(database: Database): Promise<unknown> {
  const timeout = setTimeout(DATABASE_TIMEOUT, new Error('No answer in time'), { ref: false })
  const answer = database.query('select 1').then(
    () => null,
    (error: unknown) => error,
  )
  return Promise.race([answer, timeout])
}
