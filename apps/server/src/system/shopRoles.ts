/** In which shops somebody works, with one role in each; one of the shops is theirs by default. */

import type { SystemStaff, updateStaffShopRolesSchema } from '@corvane/shared/records'
import type { z } from 'zod'
import type { Caller } from '../accounts/caller'
import { Refusal } from '../accounts/refusal'
import { removeRows } from '../accounts/sharedRows'
import { addToShops, type ShopRole } from '../accounts/users'
import type { Sql } from '../database/database'
import { readColleague, refuseLosingOwner, rightsIn } from './colleagues'
import { grantsAll, refuseWiderRights, type ShopRights } from './rights'
import { readRoles } from './roles'

type WantedShopRoles = z.infer<typeof updateStaffShopRolesSchema>['shopRoles']

/** The one that is marked, else the one that was, else the first. */
export function withOneDefault(wanted: WantedShopRoles, former?: string): readonly ShopRole[] {
  // If shops A and B are wanted without a mark and B was the default before, B stays the default.
  // Without a former default it would be A.
  const chosen =
    wanted.find(({ isDefault }) => isDefault) ??
    wanted.find(({ shopId }) => shopId === former) ??
    wanted[0]
  // Compares the objects themselves, so exactly one entry is the default even if several were
  // marked. An empty list stays empty.
  return wanted.map((work) => ({ ...work, isDefault: work === chosen }))
}

/** What the roles allow, each in its shop. */
export async function readShopRights(
  sql: Sql,
  tenantId: string,
  shopRoles: WantedShopRoles | readonly ShopRole[],
): Promise<readonly ShopRights[] | Refusal> {
  // Two roles in one shop leave fewer distinct shops than entries, for example 1 against 2.
  if (new Set(shopRoles.map(({ shopId }) => shopId)).size < shopRoles.length) {
    return new Refusal(400, 'VALIDATION_ERROR', { message: '每个门店只能分配一个角色' })
  }
  // Holds only this business's roles, so a role id from another business is refused as unknown.
  const roles = new Map((await readRoles(sql, tenantId)).map((role) => [role.id, role]))
  if (shopRoles.some(({ roleId }) => !roles.has(roleId))) {
    return new Refusal(404, 'NOT_FOUND', { message: '角色不存在' })
  }
  return shopRoles.map(({ shopId, roleId }) => ({
    shopId,
    permissions: roles.get(roleId)?.permissions ?? [],
  }))
}

/** Only what changes needs the caller's rights: the other shops of a colleague stay as they are. */
export async function replaceShopRoles(
  sql: Sql,
  caller: Caller,
  userId: string,
  shopRoles: WantedShopRoles,
): Promise<SystemStaff | Refusal> {
  const { tenantId } = caller
  const colleague = await readColleague(sql, tenantId, userId)
  if (colleague instanceof Refusal) return colleague
  // The former default is passed on so that a request without a mark doesn't move it.
  const wanted = withOneDefault(shopRoles, colleague.shops.find(({ isDefault }) => isDefault)?.id)
  const rights = await readShopRights(sql, tenantId, wanted)
  if (rights instanceof Refusal) return rights

  // A shop whose role or default changes is in both lists, since its link is replaced and not
  // edited. If somebody with default A and also B keeps only B, both A and B end and B begins anew
  // as the default.
  const ended = colleague.shops.filter((shop) => !wanted.some((work) => isSame(shop, work)))
  const begun = wanted.filter((work) => !colleague.shops.some((shop) => isSame(shop, work)))
  const begunRights = rights.filter(({ shopId }) => begun.some((work) => work.shopId === shopId))
  // The caller needs the rights of the roles being taken away as well as of those being given. The
  // check for a last owner is skipped if one of the wanted roles still grants everything, as the
  // business then loses nobody.
  const refusal =
    refuseWiderRights(caller, 'settings.staff.edit', [...ended.map(rightsIn), ...begunRights]) ??
    (rights.some(grantsAll) ? undefined : await refuseLosingOwner(sql, tenantId, colleague))
  if (refusal) return refusal

  // The old links must go first. leaveShops finds them by shop, so in the other order it would
  // also remove the new link of a shop that is in both lists.
  await leaveShops(sql, tenantId, userId, ended)
  await addToShops(sql, { tenantId, userId, shopRoles: begun, createdBy: caller.userId })
  return readColleague(sql, tenantId, userId)
}

type StaffShop = SystemStaff['shops'][number]

function isSame({ id, role, isDefault }: StaffShop, work: ShopRole): boolean {
  return id === work.shopId && role.id === work.roleId && isDefault === work.isDefault
}

async function leaveShops(
  sql: Sql,
  tenantId: string,
  userId: string,
  shops: readonly StaffShop[],
): Promise<void> {
  // A colleague's shops carry the shop's id but not the link's, so the links to remove have to be
  // looked up.
  const links = await sql.query<{ readonly id: string; readonly shop_id: string }>(
    'select id, shop_id from user_shops where tenant_id = $1 and user_id = $2 and not is_deleted',
    [tenantId, userId],
  )
  const ended = links.filter(({ shop_id }) => shops.some(({ id }) => id === shop_id))
  await removeRows(
    sql,
    tenantId,
    'user_shops',
    ended.map(({ id }) => id),
  )
}
