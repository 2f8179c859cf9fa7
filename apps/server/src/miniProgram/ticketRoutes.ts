/** A sales order that its customer may open in the mini-program: whoever holds the ticket reads it. */

import { DAY_MS } from '@corvane/shared/catalog'
import {
  buildDocumentTicketMiniProgramPath,
  createDocumentTicketBodySchema,
  DOCUMENT_TICKET_DEFAULT_EXPIRES_DAYS,
  ENDPOINTS,
} from '@corvane/shared/records'
import type { FastifyInstance } from 'fastify'
import { z } from 'zod'
import type { Caller } from '../accounts/caller'
import { answer, Refusal, readInput } from '../accounts/refusal'
import { createToken, hashToken } from '../accounts/tokens'
import { withPermission } from '../accounts/withCaller'
import type { Database, Sql } from '../database/database'
import { createTurns } from '../database/sharedConnection'
import type { AddressSigner } from '../http/signedAddresses'
import { addressesFor } from '../media/describeAsset'
import { readDocument } from './documentDetail'

const { root: ROOT } = ENDPOINTS.documentTickets

/**
 * A ticket of impossible length is refused before it takes a turn or reaches the database.
 */
const ticketSchema = z.object({ ticket: z.string().min(16).max(100) })

/**
 * Two ends of one ticket: staff who may see sales issue it for a bill, and whoever holds it opens
 * that bill without signing in.
 */
export function addTicketRoutes(
  http: FastifyInstance,
  database: Database,
  signer: AddressSigner,
): void {
  http.post(
    ROOT,
    withPermission(database, 'sales.view', (caller, request) => {
      const order = readInput(createDocumentTicketBodySchema, request.body)
      return order instanceof Refusal ? order : issueTicket(database, caller, order.billNo)
    }),
  )
  // With invented tickets, strangers keep only each other waiting.
  const takeTurn = createTurns()
  // No `withPermission` here: the ticket alone opens the document. That is also why this handler
  // sends its answers itself.
  http.get(`${ROOT}/public`, { config: { forAnyVersion: true } }, async (request, reply) => {
    const held = readInput(ticketSchema, request.query)
    // Only the search for the ticket waits its turn; the document is read outside the queue.
    const bill =
      held instanceof Refusal ? held : await takeTurn(() => findBill(database, held.ticket))
    if (bill instanceof Refusal) return answer(reply, bill)
    const addressOf = addressesFor(request, signer)
    // Tenant and bill number come from the ticket's row and not from the request, so a ticket
    // opens no other document than its own.
    const sale = await readDocument(database, { ...bill, table: 'sales_orders' }, addressOf)
    if (sale instanceof Refusal) return answer(reply, sale)
    // Tickets are handed on. What the customer owes in all is for nobody else.
    return answer(reply, { ...sale, debt: undefined })
  })
}

async function findBill(sql: Sql, ticket: string) {
  const [bill] = await sql.query<{ readonly tenantId: string; readonly billNo: string }>(
    `select tenant_id as "tenantId", bill_no as "billNo" from document_ticket
     where token_hash = $1 and expires_at > now()`,
    [hashToken(ticket)],
  )
  // An unknown ticket and an expired one get the same answer.
  return bill ?? new Refusal(404, 'NOT_FOUND', { message: '小票不存在或已过期' })
}

async function issueTicket(sql: Sql, { tenantId, shopId, userId }: Caller, billNo: string) {
  // The order must be in the caller's own shop, current and not deleted. Nothing of it is copied:
  // the ticket keeps the bill number, and the document is read anew at each opening.
  const [order] = await sql.query(
    `select id from sales_orders
     where tenant_id = $1 and shop_id = $2 and bill_no = $3 and is_latest and not is_deleted`,
    [tenantId, shopId, billNo],
  )
  if (!order) {
    const message = '单据还没有同步到服务器，请稍后再试'
    return new Refusal(404, 'NOT_FOUND', { message })
  }
  // The token leaves only with this answer. The table keeps its hash, so a lost token cannot be
  // looked up again and a new ticket has to be issued.
  const token = createToken()
  const lifetime = DOCUMENT_TICKET_DEFAULT_EXPIRES_DAYS * DAY_MS
  const expiresAt = new Date(Date.now() + lifetime).toISOString()
  // Each new ticket sweeps out the expired ones, whoever issued them. `findBill` passes over those
  // anyway, so this only keeps the table small.
  await sql.query('delete from document_ticket where expires_at < now()')
  await sql.query(
    `insert into document_ticket (token_hash, tenant_id, shop_id, bill_no, created_by, expires_at)
     values ($1, $2, $3, $4, $5, $6)`,
    [hashToken(token), tenantId, shopId, billNo, userId, expiresAt],
  )
  // The path already holds the token; `expiresAt` is the same moment that was stored.
  return { token, path: buildDocumentTicketMiniProgramPath(token), expiresAt }
}
