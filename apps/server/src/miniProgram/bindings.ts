/** Which customers use the shop's mini-program, and the invitations by which others come to it. */

import type { CustomerWechatBinding } from '@corvane/shared/records'
import type { Caller } from '../accounts/caller'
import { Refusal } from '../accounts/refusal'
import { createToken, hashToken } from '../accounts/tokens'
import type { Database, Sql } from '../database/database'

type Tenant = Pick<Caller, 'tenantId'>

const DAYS = 7

/** Each look gives an invitation of its own: only their hashes are stored, so none can be shown twice. */
export async function readBinding(
  sql: Sql,
  { tenantId }: Tenant,
  customerId: string,
  pageUrl: string,
): Promise<CustomerWechatBinding | Refusal> {
  const [customer] = await sql.query(
    'select 1 from customers where tenant_id = $1 and id = $2 and not is_deleted',
    [tenantId, customerId],
  )
  if (!customer) return new Refusal(404, 'NOT_FOUND', { message: '客户尚未同步，请稍后再试' })
  const [binding] = await sql.query<{
    readonly is_following: boolean
    readonly authorized_at: Date
  }>(
    `select is_following, authorized_at from customer_binding
     where tenant_id = $1 and customer_id = $2`,
    [tenantId, customerId],
  )
  return {
    isFollowing: binding?.is_following ?? false,
    isAuthorized: binding !== undefined,
    authorizedAt: binding?.authorized_at.toISOString() ?? null,
    inviteUrl: binding ? null : await invite(sql, tenantId, customerId, pageUrl),
  }
}

/** The customer is a stranger there again, and older invitations are void. */
export async function endBinding(
  sql: Sql,
  { tenantId }: Tenant,
  customerId: string,
): Promise<void> {
  for (const table of ['customer_binding', 'customer_invitation']) {
    await sql.query(`delete from ${table} where tenant_id = $1 and customer_id = $2`, [
      tenantId,
      customerId,
    ])
  }
}

/** An invitation serves once. */
export function acceptInvitation(
  database: Database,
  { token, isFollowing }: { readonly token: string; readonly isFollowing: boolean },
): Promise<{ readonly customerName: string } | Refusal> {
  return database.transaction(async (sql) => {
    const [invitation] = await sql.query<{
      readonly tenant_id: string
      readonly customer_id: string
      readonly name: string
    }>(
      `delete from customer_invitation invitation using customers customer
       where invitation.token_hash = $1 and invitation.expires_at > now()
         and customer.tenant_id = invitation.tenant_id and customer.id = invitation.customer_id
         and not customer.is_deleted
       returning invitation.tenant_id, invitation.customer_id, customer.name`,
      [hashToken(token)],
    )
    if (!invitation) return new Refusal(404, 'NOT_FOUND', { message: '邀请已失效，请重新扫码' })
    await sql.query(
      `insert into customer_binding (tenant_id, customer_id, is_following) values ($1, $2, $3)
       on conflict (tenant_id, customer_id) do update set is_following = excluded.is_following`,
      [invitation.tenant_id, invitation.customer_id, isFollowing],
    )
    return { customerName: invitation.name }
  })
}

async function invite(
  sql: Sql,
  tenantId: string,
  customerId: string,
  pageUrl: string,
): Promise<string> {
  const token = createToken()
  await sql.query('delete from customer_invitation where expires_at < now()')
  await sql.query(
    `insert into customer_invitation (token_hash, tenant_id, customer_id, expires_at)
     values ($1, $2, $3, now() + interval '${DAYS} days')`,
    [hashToken(token), tenantId, customerId],
  )
  const url = new URL(pageUrl)
  url.searchParams.set('invitation', token)
  return url.href
}
