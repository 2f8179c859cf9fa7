/** A shop shares what a customer owes it: whoever has the link reads the statement, in any browser. */

import {
  createCustomerStatementBodySchema,
  ENDPOINTS,
  hasAnyPermission,
} from '@corvane/shared/records'
import type { FastifyInstance, FastifyRequest } from 'fastify'
import { z } from 'zod'
import { answer, Refusal, readInput } from '../accounts/refusal'
import { identifyPermitted, refuseBeforeBody, withPermission } from '../accounts/withCaller'
import type { Database } from '../database/database'
import { createTurns } from '../database/sharedConnection'
import { serverAddress } from '../http/serverAddress'
import { statementMissingPage, statementPage } from './statementPage'
import { readStatement, storeStatement } from './storedStatements'

const { root: ROOT } = ENDPOINTS.customerStatements
const PAGE = '/statement'
const RIGHT = 'customer.view'

/** 2,000 documents with their lines. */
const LARGEST_STATEMENT = 12 * 1024 * 1024

const linkSchema = z.object({ token: z.string().min(16).max(100) })

export function addStatementRoutes(
  http: FastifyInstance,
  database: Database,
  /** Under which customers reach this server; without it, the address that the shop uses. */
  publicUrl?: string,
): void {
  http.post(
    ROOT,
    {
      bodyLimit: LARGEST_STATEMENT,
      onRequest: refuseBeforeBody((request) => identifyPermitted(database, request, RIGHT)),
    },
    withPermission(database, RIGHT, async (caller, request) => {
      const statement = readInput(createCustomerStatementBodySchema, request.body)
      if (statement instanceof Refusal) return statement
      const rights = caller.permissionsByShop[statement.shopId] ?? []
      if (!hasAnyPermission(rights, [RIGHT])) return new Refusal(403, 'AUTH_UNAUTHORIZED')
      const stored = await storeStatement(database, caller, statement)
      // The token is in the query, which the log leaves out.
      const server = publicUrl ?? serverAddress(request)
      return { ...stored, shareUrl: `${server}${PAGE}?token=${stored.token}` }
    }),
  )
  // With invented links, strangers keep only each other waiting.
  const takeTurn = createTurns()
  const read = async ({ query }: FastifyRequest) => {
    const link = linkSchema.safeParse(query)
    return link.success ? takeTurn(() => readStatement(database, link.data.token)) : undefined
  }
  http.get(`${ROOT}/public`, { config: { forAnyVersion: true } }, async (request, reply) =>
    answer(reply, (await read(request)) ?? new Refusal(404, 'NOT_FOUND')),
  )
  http.get(PAGE, async (request, reply) => {
    const statement = await read(request)
    return reply
      .code(statement ? 200 : 404)
      .header('cache-control', 'no-store')
      .header('x-robots-tag', 'noindex')
      .type('text/html; charset=utf-8')
      .send(statement ? statementPage(statement) : statementMissingPage())
  })
}
