import { REQUEST_HEADERS } from '@corvane/shared/records'
import type { FastifyRequest } from 'fastify'
import type { Database } from '../database/database'
import type { Caller } from './caller'
import { identifyCaller, readToken } from './identifyCaller'
import { Refusal } from './refusal'

const MEMORY = 10_000
const MOST = 10_000

/**
 * For requests that are identified once more before they change anything: busy devices ask many times a second, and
 * were known a moment ago.
 */
export function createRecentCallers(database: Database) {
  const known = new Map<string, { readonly caller: Caller; readonly until: number }>()
  return async (request: FastifyRequest): Promise<Caller | Refusal> => {
    const key = `${readToken(request)} ${request.headers[REQUEST_HEADERS.shopId]}`
    const recent = known.get(key)
    if (recent && recent.until > Date.now()) return recent.caller
    const caller = await identifyCaller(database, request)
    if (caller instanceof Refusal) return caller
    if (known.size >= MOST) known.clear()
    known.set(key, { caller, until: Date.now() + MEMORY })
    return caller
  }
}
