/**
 * A business may enter anybody's phone as a colleague's. Until its owner has signed in there, that is an offer: whoever
 * proves the phone may open a shop of their own instead, and finds the offer as an invitation.
 */

import { USER_STATUS } from '@corvane/shared/records'
import type { Sql } from '../database/database'
import { takeStamps } from '../database/stamps'
import { createInvitation } from './invitations'
import { deleteUser, type ShopRole } from './users'

interface EnteredUser {
  readonly id: string
  readonly tenant_id: string
  readonly name: string
  readonly status: string
}

export async function inviteInstead(sql: Sql, phone: string): Promise<void> {
  const findUnconfirmed = () =>
    sql.query<EnteredUser>(
      `select u.id, u.tenant_id, u.name, u.status from users u join account a on a.user_id = u.id
       where a.phone = $1 and not a.is_confirmed`,
      [phone],
    )
  const [entered] = await findUnconfirmed()
  if (!entered) return
  // Whoever changes a business takes its turn first. Meanwhile the owner may have signed in.
  await takeStamps(sql, entered.tenant_id, 0)
  const [user] = await findUnconfirmed()
  if (!user) return
  const { id, tenant_id: tenantId, name, status } = user
  const work = await sql.query<ShopRole & { readonly inviterId: string }>(
    `select shop_id as "shopId", role_id as "roleId", is_default as "isDefault",
       created_by as "inviterId"
     from user_shops where tenant_id = $1 and user_id = $2 and not is_deleted`,
    [tenantId, id],
  )
  await deleteUser(sql, tenantId, id)
  const [offer] = work
  if (!offer || status === USER_STATUS.DISABLED) return
  const { inviterId } = offer
  await createInvitation(sql, { tenantId, inviterId, phone, name, shopRoles: work })
}
