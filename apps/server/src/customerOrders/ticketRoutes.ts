/** A sales order that its customer may open in the mini-program: whoever holds the ticket reads it. */

import { DAY_MS } from '@corvane/shared/catalog'
import {
  buildDocumentTicketMiniProgramPath,
  createDocumentTicketBodySchema,
  DOCUMENT_TICKET_DEFAULT_EXPIRES_DAYS,
  ENDPOINTS,
} from '@corvane/shared/records'
import type { FastifyInstance } from 'fastify'
import type { Caller } from '../accounts/caller'
import { Refusal, readInput } from '../accounts/refusal'
import { createToken, hashToken } from '../accounts/tokens'
import { withPermission } from '../accounts/withCaller'
import type { Database, Sql } from '../database/database'

/**
 * The body names nothing but the order; the tenant, shop and user come from the caller. A body
 * that doesn't fit the schema comes back from readInput as a Refusal, and is returned as the
 * answer like the one issueTicket gives.
 */
export function addTicketRoutes(http: FastifyInstance, database: Database): void {
  http.post(
    ENDPOINTS.documentTickets.root,
    withPermission(database, 'sales.view', (caller, request) => {
      const order = readInput(createDocumentTicketBodySchema, request.body)
      return order instanceof Refusal ? order : issueTicket(database, caller, order.billNo)
    }),
  )
}

/**
 * Needs all three of tenant, shop and bill number to match, so a number that exists only in
 * another shop is answered with 404.
 */
async function issueTicket(sql: Sql, { tenantId, shopId, userId }: Caller, billNo: string) {
  const [order] = await sql.query(
    `select id from sales_orders
     where tenant_id = $1 and shop_id = $2 and bill_no = $3 and is_latest and not is_deleted`,
    [tenantId, shopId, billNo],
  )
  if (!order) {
    const message = '单据还没有同步到服务器，请稍后再试'
    return new Refusal(404, 'NOT_FOUND', { message })
  }
  const token = createToken()
  const lifetime = DOCUMENT_TICKET_DEFAULT_EXPIRES_DAYS * DAY_MS
  const expiresAt = new Date(Date.now() + lifetime).toISOString()
  // Names no tenant: each new ticket clears the expired ones of everybody. Were the insert below
  // to fail, this would stay done, as the two share no transaction.
  await sql.query('delete from document_ticket where expires_at < now()')
  // The table gets only the hash. The token itself leaves once, in this answer, and can't be read
  // back from the row.
  await sql.query(
    `insert into document_ticket (token_hash, tenant_id, shop_id, bill_no, created_by, expires_at)
     values ($1, $2, $3, $4, $5, $6)`,
    [hashToken(token), tenantId, shopId, billNo, userId, expiresAt],
  )
  return { token, path: buildDocumentTicketMiniProgramPath(token), expiresAt }
}
