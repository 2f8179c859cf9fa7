/** Which customers use the shop's mini-program, and the invitations by which others come to it. */

import {
  type CustomerWechatBinding,
  DEFAULT_CUSTOMER,
  matchesPermission,
  type Permission,
  USER_STATUS,
} from '@corvane/shared/records'
import type { Caller } from '../accounts/caller'
import { readMember } from '../accounts/members'
import { Refusal } from '../accounts/refusal'
import { createToken, hashToken } from '../accounts/tokens'
import type { Database, Sql } from '../database/database'

type Tenant = Pick<Caller, 'tenantId'>

const DAYS = 7

/** With an invitation, staff would read on after they have left: it is shown to those who may end that. */
export const RIGHT_TO_INVITE: Permission = 'customer.edit'

/** Each look gives an invitation of its own: only their hashes are stored, so none can be shown twice. */
export async function readBinding(
  sql: Sql,
  caller: Caller,
  customerId: string,
  pageUrl: string,
): Promise<CustomerWechatBinding | Refusal> {
  const { tenantId } = caller
  // The customer of all sales without a name is nobody who could be invited to read them.
  const [customer] = await sql.query(
    'select 1 from customers where tenant_id = $1 and id = $2 and phone <> $3 and not is_deleted',
    [tenantId, customerId, DEFAULT_CUSTOMER.PHONE],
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
    inviteUrl: binding ? null : await invite(sql, caller, customerId, pageUrl),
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

/** Somebody as the customer of one business. */
export interface Buyer {
  readonly tenantId: string
  readonly tenantName: string
  readonly customerId: string
  readonly customerName: string
}

/** One for each business that lets the holder of the token in. */
export function readBuyers(sql: Sql, token: string): Promise<readonly Buyer[]> {
  return sql.query(
    `select ${BUYER} from customer_binding binding ${OF_BUSINESS} where binding.token_hash = $1`,
    [hashToken(token)],
  )
}

const BUYER = `binding.tenant_id as "tenantId", coalesce(nullif(tenant.name, ''), '店铺') as "tenantName",
  binding.customer_id as "customerId", coalesce(nullif(customer.name, ''), '客户') as "customerName"`

const OF_BUSINESS = `join tenants tenant on tenant.id = binding.tenant_id and not tenant.is_deleted
  join customers customer on customer.tenant_id = binding.tenant_id
    and customer.id = binding.customer_id and not customer.is_deleted`

/** Where they bought last. Who hasn't bought yet belongs to the main shop. */
export async function findShop(
  sql: Sql,
  { tenantId, customerId }: Pick<Buyer, 'tenantId' | 'customerId'>,
): Promise<{ readonly shopId: string; readonly shopName: string }> {
  const [shop] = await sql.query<{ readonly shopId: string; readonly shopName: string }>(
    `select shop.id as "shopId", shop.name as "shopName" from shops shop
     where shop.tenant_id = $1 and not shop.is_deleted
     order by (select max(bill_date) from sales_orders
         where tenant_id = $1 and customer_id = $2 and shop_id = shop.id) desc nulls last,
       shop.is_default desc, shop.created_at
     limit 1`,
    [tenantId, customerId],
  )
  if (!shop) throw new Error('A business has a shop')
  return shop
}

interface Acceptance {
  /** Of the invitation, which serves once. */
  readonly token: string
  readonly isFollowing: boolean
  /** Of a customer who was let in elsewhere before. */
  readonly ownToken: string | undefined
}

/** The token opens every business that its holder was invited to. A customer is one person, and no two of them. */
export function acceptInvitation(
  database: Database,
  { token, isFollowing, ownToken }: Acceptance,
): Promise<(Buyer & { readonly token: string }) | Refusal> {
  return database.transaction(async (sql) => {
    // Invitations of one customer that are accepted together would wait for each other for good.
    await sql.execute('lock table customer_binding in exclusive mode')
    const [invitation] = await sql.query<Invitation>(
      `select ${BUYER}, binding.inviter_id as "inviterId"
       from customer_invitation binding ${OF_BUSINESS}
       where binding.token_hash = $1 and binding.expires_at > now()`,
      [hashToken(token)],
    )
    if (!invitation || !(await mayInvite(sql, invitation))) {
      return new Refusal(404, 'NOT_FOUND', { message: '邀请已失效，请重新扫码' })
    }
    const { inviterId, ...buyer } = invitation
    const isKnown = ownToken !== undefined && (await readBuyers(sql, ownToken)).length > 0
    const kept = isKnown ? ownToken : createToken()
    const { tenantId, customerId } = buyer
    await endBinding(sql, buyer, customerId)
    await sql.query('delete from customer_binding where tenant_id = $1 and token_hash = $2', [
      tenantId,
      hashToken(kept),
    ])
    await sql.query(
      `insert into customer_binding (tenant_id, customer_id, token_hash, is_following)
       values ($1, $2, $3, $4)`,
      [tenantId, customerId, hashToken(kept), isFollowing],
    )
    return { ...buyer, token: kept }
  })
}

interface Invitation extends Buyer {
  readonly inviterId: string
}

/** They may have left since, or have other rights. */
async function mayInvite(sql: Sql, { tenantId, inviterId }: Invitation): Promise<boolean> {
  const inviter = await readMember(sql, inviterId)
  if (inviter?.tenantId !== tenantId || inviter.status === USER_STATUS.DISABLED) return false
  return inviter.shops.some(({ role }) => matchesPermission(role.permissions, RIGHT_TO_INVITE))
}

async function invite(
  sql: Sql,
  { tenantId, userId }: Caller,
  customerId: string,
  pageUrl: string,
): Promise<string> {
  const token = createToken()
  await sql.query('delete from customer_invitation where expires_at < now()')
  await sql.query(
    `insert into customer_invitation (token_hash, tenant_id, customer_id, inviter_id, expires_at)
     values ($1, $2, $3, $4, now() + interval '${DAYS} days')`,
    [hashToken(token), tenantId, customerId, userId],
  )
  const url = new URL(pageUrl)
  url.searchParams.set('invitation', token)
  return url.href
}
