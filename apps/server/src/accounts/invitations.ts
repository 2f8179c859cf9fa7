/** Who has a business already joins another by invitation, sent to their phone. */

import { generateId } from '@corvane/shared/catalog'
import { type Invitation, permissionsDominate } from '@corvane/shared/records'
import type { Sql } from '../database/database'
import { takeStamps } from '../database/stamps'
import { type Member, readMember, readPermissions } from './members'
import { Refusal } from './refusal'
import { addToShops, moveUser, type ShopRole } from './users'

export interface NewInvitation {
  readonly tenantId: string
  readonly inviterId: string
  readonly phone: string
  /** How the inviter calls the person. */
  readonly name: string
  readonly shopRoles: readonly ShopRole[]
}

/** Takes the place of an earlier invitation of the same business. */
export async function createInvitation(sql: Sql, invitation: NewInvitation): Promise<string> {
  const { tenantId, inviterId, phone, name, shopRoles } = invitation
  const id = generateId()
  await sql.query('delete from invitation where tenant_id = $1 and phone = $2', [tenantId, phone])
  await sql.query(
    'insert into invitation (id, tenant_id, inviter_id, phone, name) values ($1, $2, $3, $4, $5)',
    [id, tenantId, inviterId, phone, name],
  )
  for (const { shopId, roleId, isDefault } of shopRoles) {
    await sql.query(
      `insert into invitation_shop (invitation_id, shop_id, role_id, is_default)
       values ($1, $2, $3, $4)`,
      [id, shopId, roleId, isDefault],
    )
  }
  return id
}

export type InvitationFilter = { readonly phone: string } | { readonly tenantId: string }

interface StoredInvitation extends Omit<Invitation, 'shopRoles'> {
  readonly inviterId: string
  readonly work: readonly (Invitation['shopRoles'][number] & { readonly permissions: string })[]
}

/** The open ones, newest first. What is gone since doesn't count: the inviter and their rights, a shop, a role. */
export async function readInvitations(
  sql: Sql,
  filter: InvitationFilter,
): Promise<readonly Invitation[]> {
  const [column, value] =
    'phone' in filter ? ['phone', filter.phone] : ['tenant_id', filter.tenantId]
  const stored = await sql.query<StoredInvitation>(
    `select i.id, i.tenant_id as "tenantId", t.name as "tenantName", u.name as "inviterName",
       i.inviter_id as "inviterId",
       i.phone as "inviteePhone", to_char(i.created_at at time zone 'utc',
         'YYYY-MM-DD"T"HH24:MI:SS"Z"') as "createdAt",
       jsonb_agg(jsonb_build_object('shopId', s.id, 'shopName', s.name, 'roleId', r.id,
         'roleName', r.name, 'isDefault', work.is_default, 'permissions', r.permissions)
         order by work.is_default desc, s.id) as work
     from invitation i
     join tenants t on t.id = i.tenant_id
     join users u on u.id = i.inviter_id and u.tenant_id = i.tenant_id and not u.is_deleted
     join invitation_shop work on work.invitation_id = i.id
     join shops s on s.id = work.shop_id and s.tenant_id = i.tenant_id and not s.is_deleted
     join roles r on r.id = work.role_id and r.tenant_id = i.tenant_id and not r.is_deleted
     where i.${column} = $1
     group by i.id, t.name, u.name
     order by i.created_at desc, i.id`,
    [value],
  )
  const open: Invitation[] = []
  for (const { inviterId, work, ...invitation } of stored) {
    const inviter = await readMember(sql, inviterId)
    const shopRoles = work.flatMap(({ permissions, ...shopRole }) =>
      mayInvite(inviter, shopRole.shopId, readPermissions(permissions)) ? shopRole : [],
    )
    if (shopRoles.length > 0) open.push({ ...invitation, shopRoles })
  }
  return open
}

/** Nobody gives rights that they don't hold themselves. */
function mayInvite(
  inviter: Member | undefined,
  shopId: string,
  permissions: readonly string[],
): boolean {
  const own = inviter?.shops.find(({ id }) => id === shopId)?.role.permissions ?? []
  return permissionsDominate(own, ['settings.staff.create', ...permissions])
}

/** False when it was not there. */
export async function withdrawInvitation(sql: Sql, tenantId: string, id: string): Promise<boolean> {
  const withdrawn = await sql.query(
    'delete from invitation where id = $1 and tenant_id = $2 returning id',
    [id, tenantId],
  )
  return withdrawn.length > 0
}

/** Moves the user into the inviting business and signs them out, so that the devices change their data. */
export async function acceptInvitation(
  sql: Sql,
  member: Member,
  id: string,
): Promise<{ readonly accepted: true } | Refusal> {
  const invitation = await readOwn(sql, member, id)
  if (invitation instanceof Refusal) return invitation
  const { tenantId, shopRoles } = invitation
  if (tenantId === member.tenantId) return new Refusal(409, 'INVITATION_UPSERT_SELF')
  if (await hasColleagues(sql, member)) {
    return new Refusal(409, 'INVITATION_TARGET_TENANT_NOT_EMPTY')
  }
  await addToShops(sql, { tenantId, userId: member.userId, shopRoles })
  await moveUser(sql, member.userId, tenantId)
  await withdrawInvitation(sql, tenantId, id)
  return { accepted: true }
}

export async function declineInvitation(
  sql: Sql,
  member: Member,
  id: string,
): Promise<{ readonly declined: true } | Refusal> {
  const invitation = await readOwn(sql, member, id)
  if (invitation instanceof Refusal) return invitation
  await withdrawInvitation(sql, invitation.tenantId, id)
  return { declined: true }
}

/** Whether others work in the user's business. */
export async function hasColleagues(sql: Sql, { tenantId, userId }: Member): Promise<boolean> {
  const colleagues = await sql.query(
    'select id from users where tenant_id = $1 and id <> $2 and not is_deleted limit 1',
    [tenantId, userId],
  )
  return colleagues.length > 0
}

/**
 * Of two answers to one invitation the second finds it gone. Until the first is stored, the shops and roles in it stay
 * as they are.
 */
async function readOwn(sql: Sql, member: Member, id: string): Promise<Invitation | Refusal> {
  const [found] = await sql.query<{ readonly phone: string; readonly tenant_id: string }>(
    'select phone, tenant_id from invitation where id = $1',
    [id],
  )
  if (!found) return new Refusal(404, 'INVITATION_NOT_FOUND')
  if (found.phone !== member.phone) return new Refusal(403, 'INVITATION_PHONE_MISMATCH')
  await takeStamps(sql, found.tenant_id, 0)
  const own = await readInvitations(sql, { phone: member.phone })
  return own.find((invitation) => invitation.id === id) ?? new Refusal(404, 'INVITATION_NOT_FOUND')
}
