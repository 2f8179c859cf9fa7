/** Customers' statements as they were when a shop shared them, for as long as their link is good. */

import { DAY_MS, generateId } from '@corvane/shared/catalog'
import type { CustomerStatementSnapshot } from '@corvane/shared/ledger'
import type {
  createCustomerStatementBodySchema,
  publicCustomerStatementDataSchema,
} from '@corvane/shared/records'
import type { z } from 'zod'
import type { Caller } from '../accounts/caller'
import { createToken, hashToken } from '../accounts/tokens'
import type { Sql } from '../database/database'

export type SharedStatement = z.infer<typeof publicCustomerStatementDataSchema>

const DAYS = 30

/**
 * Returns the token in plain form for the link; the row gets its hash, so the token can't be read
 * back later. Checking that the caller may act for the shop is left to the route.
 */
export async function storeStatement(
  sql: Sql,
  { tenantId, userId }: Caller,
  statement: z.infer<typeof createCustomerStatementBodySchema>,
): Promise<{ readonly id: string; readonly token: string; readonly expiresAt: string }> {
  const { shopId, customerId, snapshot, expiresInDays = DAYS } = statement
  const id = generateId()
  const token = createToken()
  const expiresAt = new Date(Date.now() + expiresInDays * DAY_MS).toISOString()
  // Expired statements of whatever tenant are cleared away when somebody shares a new one. Until
  // then they stay in the table, which is why readStatement checks the expiry as well.
  await sql.query('delete from customer_statement where expires_at < now()')
  await sql.query(
    `insert into customer_statement
       (id, token_hash, tenant_id, shop_id, customer_id, snapshot, created_by, expires_at)
     values ($1, $2, $3, $4, $5, $6::jsonb, $7, $8)`,
    [
      id,
      hashToken(token),
      tenantId,
      shopId,
      customerId,
      JSON.stringify(snapshot),
      userId,
      expiresAt,
    ],
  )
  return { id, token, expiresAt }
}

/** Nothing once the link has expired. */
export async function readStatement(sql: Sql, token: string): Promise<SharedStatement | undefined> {
  // The token is hashed in the same way as when it was stored, and the hashes are compared. A
  // wrong token and an expired one both find no row and give undefined, which the routes turn into
  // a 404.
  const [stored] = await sql.query<{
    readonly snapshot: CustomerStatementSnapshot
    readonly expires_at: Date
  }>(
    `select snapshot, expires_at from customer_statement
     where token_hash = $1 and expires_at > now()`,
    [hashToken(token)],
  )
  return stored && { snapshot: stored.snapshot, expiresAt: stored.expires_at.toISOString() }
}
