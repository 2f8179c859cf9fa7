/*
 * Takes somebody into shops of a business by phone number. The wanted roles are checked first,
 * against the business's own roles and against the caller's rights, and only then is a user
 * created. Whether that yields an id decides the rest: a new user is described at once, a
 * colleague from the same business is added to the further shops, and anybody else gets an
 * invitation. The checks return a Refusal as a value instead of throwing it, so whoever calls this
 * must test the result.
 */
import type { AddStaffResult, addStaffSchema } from '@corvane/shared/records'
import type { z } from 'zod'
import type { Caller } from '../accounts/caller'
import { createInvitation } from '../accounts/invitations'
import { Refusal } from '../accounts/refusal'
import { addToShops, createUser, type ShopRole } from '../accounts/users'
import type { Sql } from '../database/database'
import { readColleague } from './colleagues'
import { refuseWiderRights } from './rights'
import { readShopRights, withOneDefault } from './shopRoles'

interface Work {
  readonly tenantId: string
  readonly shopRoles: readonly ShopRole[]
  readonly createdBy: string
}

/** Who is new here starts at once; who has a business already is invited and decides for themselves. */
export async function hire(
  sql: Sql,
  caller: Caller,
  { phone, name, shopRoles }: z.infer<typeof addStaffSchema>,
): Promise<AddStaffResult | Refusal> {
  const { tenantId, userId: inviterId } = caller
  // Both checks come before the first write. A shop of another business gets past this one, which
  // looks only at roles and doubled shops, but not past the next, because the caller holds no
  // rights there.
  const rights = await readShopRights(sql, tenantId, shopRoles)
  if (rights instanceof Refusal) return rights
  const tooWide = refuseWiderRights(caller, 'settings.staff.create', rights)
  if (tooWide) return tooWide

  const work = { tenantId, shopRoles: withOneDefault(shopRoles), createdBy: inviterId }
  const userId = await createUser(sql, { ...work, name, phone })
  // No id means that no user was made, so the phone is looked up among the existing accounts.
  if (userId) return describeHired(sql, userId, work, { isExistingUser: false })

  const [known] = await sql.query<{ readonly id: string; readonly tenant_id: string }>(
    'select u.id, u.tenant_id from account a join users u on u.id = a.user_id where a.phone = $1',
    [phone],
  )
  // This must come before the comparison of tenants: the caller is in the same business and would
  // otherwise be handled as a colleague.
  if (known?.id === inviterId) return new Refusal(409, 'INVITATION_UPSERT_SELF')
  if (known?.tenant_id === tenantId) return addColleague(sql, known.id, work)
  const invitationId = await createInvitation(sql, { ...work, inviterId, phone, name })
  return { kind: 'invited', invitationId, inviteePhone: phone }
}

/** A colleague from another shop of the business comes to these as well. */
async function addColleague(
  sql: Sql,
  userId: string,
  work: Work,
): Promise<AddStaffResult | Refusal> {
  const colleague = await readColleague(sql, work.tenantId, userId)
  if (colleague instanceof Refusal) return colleague
  const { shops } = colleague
  // One shop in common refuses the whole request: for somebody in shop A, asking for A and B adds
  // neither.
  if (work.shopRoles.some(({ shopId }) => shops.some(({ id }) => id === shopId))) {
    const message = '该员工已在所选门店，请在员工详情中修改角色'
    return new Refusal(409, 'ALREADY_EXISTS', { message })
  }
  // Keeps a single default for each person. If A is already their default and B is asked for as
  // default, B is stored with isDefault false.
  const hasDefault = shops.some(({ isDefault }) => isDefault)
  const shopRoles = hasDefault
    ? work.shopRoles.map((shopRole) => ({ ...shopRole, isDefault: false }))
    : work.shopRoles
  await addToShops(sql, { ...work, userId, shopRoles })
  return describeHired(sql, userId, work, { isExistingUser: true })
}

async function describeHired(
  sql: Sql,
  userId: string,
  { tenantId, shopRoles }: Work,
  { isExistingUser }: { readonly isExistingUser: boolean },
): Promise<AddStaffResult | Refusal> {
  const user = await readColleague(sql, tenantId, userId)
  if (user instanceof Refusal) return user
  const links = await sql.query<Extract<AddStaffResult, { kind: 'created' }>['userShops'][number]>(
    `select id, tenant_id as "tenantId", user_id as "userId", shop_id as "shopId",
       role_id as "roleId", is_default as "isDefault"
     from user_shops where tenant_id = $1 and user_id = $2 and not is_deleted`,
    [tenantId, userId],
  )
  // Leaves out the links that were there before: a colleague from A who is added to B gets only
  // B's link in the answer.
  const userShops = links.filter((link) => shopRoles.some(({ shopId }) => shopId === link.shopId))
  return { kind: 'created', isExistingUser, user, userShops }
}
