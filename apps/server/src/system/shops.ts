/*
 * Lists, opens and renames the shops of a business. Opening one also gives people a way in: the
 * new shop is stored first, then its opener and every owner are linked to it with a role. Both
 * changes read the current shops to refuse a name that is taken, and both return a Refusal as a
 * value. Lookups go through the tenant's own list, so a shop of another business reads as not
 * found.
 */
import { generateId } from '@corvane/shared/catalog'
import type { createShopSchema, SystemShop, updateShopSchema } from '@corvane/shared/records'
import type { z } from 'zod'
import type { Caller } from '../accounts/caller'
import { readMember } from '../accounts/members'
import { Refusal } from '../accounts/refusal'
import { insertRows } from '../accounts/sharedRows'
import { addToShops } from '../accounts/users'
import type { Sql } from '../database/database'
import { changeRow } from './changeRow'
import { readStaff } from './colleagues'
import { grantsAll, refuseWiderRights } from './rights'
import { refuseTakenName } from './takenName'

export interface Shop extends SystemShop {
  readonly tenantId: string
  readonly phone: string | null
  readonly address: string | null
  readonly isDefault: boolean
  readonly status: string
}

const TAKEN = '已有同名门店'

export function readShops(sql: Sql, tenantId: string): Promise<readonly Shop[]> {
  return sql.query(
    `select id, tenant_id as "tenantId", name, phone, address, is_default as "isDefault", status
     from shops where tenant_id = $1 and not is_deleted order by created_at, id`,
    [tenantId],
  )
}

/** Whoever opens a shop works there in the role that they have now; the owner can go there too. */
export async function createShop(
  sql: Sql,
  { tenantId, userId, shopId }: Caller,
  { name, isDefault = false }: z.infer<typeof createShopSchema>,
): Promise<Shop | Refusal> {
  // The role is read from the database for the shop that the caller is in now. Without one there,
  // no role could be carried over to the new shop, so opening it is refused.
  const member = await readMember(sql, userId)
  const role = member?.shops.find(({ id }) => id === shopId)?.role
  if (!role) return new Refusal(403, 'AUTH_UNAUTHORIZED')
  const refusal = refuseTakenName(await readShops(sql, tenantId), { name }, TAKEN)
  if (refusal) return refusal
  // Must come before the insert: endDefault clears the mark from each shop it finds, the new one
  // included if it were already there.
  if (isDefault) await endDefault(sql, tenantId)
  const id = generateId()
  await insertRows(sql, tenantId, 'shops', [
    {
      id,
      name,
      is_default: isDefault,
      is_headquarters: false,
      status: 'active',
      created_by: userId,
    },
  ])
  // The opener comes last because a later entry in a Map replaces an earlier one. An owner who
  // opens a shop is therefore linked once, with the role of their current shop.
  const people = new Map([...(await readOwnerRoles(sql, tenantId)), [userId, role.id]])
  for (const [memberId, roleId] of people) {
    // Never the default, so nobody's usual shop changes because another one opens.
    const shopRoles = [{ shopId: id, roleId, isDefault: false }]
    await addToShops(sql, { tenantId, userId: memberId, shopRoles, createdBy: userId })
  }
  return readShop(sql, tenantId, id)
}

export async function renameShop(
  sql: Sql,
  caller: Caller,
  id: string,
  { name }: z.infer<typeof updateShopSchema>,
): Promise<Shop | Refusal> {
  const { tenantId } = caller
  // Looked up before the rights are checked, so a shop of another business gives 404 and not 403.
  const shop = await readShop(sql, tenantId, id)
  if (shop instanceof Refusal) return shop
  // The empty list still demands something: refuseWiderRights adds the permission to edit, which
  // the caller must hold in this very shop and not just in the one they are in.
  const rights = [{ shopId: id, permissions: [] }]
  const refusal =
    refuseWiderRights(caller, 'settings.merchant.edit', rights) ??
    refuseTakenName(await readShops(sql, tenantId), { id, name }, TAKEN)
  if (refusal) return refusal
  await changeRow(sql, { tenantId, table: 'shops', id, changes: { name } })
  return { ...shop, name }
}

/** Who holds every right, with the role that gives it. */
async function readOwnerRoles(
  sql: Sql,
  tenantId: string,
): Promise<readonly (readonly [userId: string, roleId: string])[]> {
  const staff = await readStaff(sql, tenantId)
  return staff.flatMap(({ id, shops }) => {
    // Being an owner in one shop is enough. The first role that grants everything is the one they
    // get in the new shop; people without such a role are left out.
    const role = shops.map((shop) => shop.role).find(grantsAll)
    return role ? [[id, role.id] as const] : []
  })
}

async function readShop(sql: Sql, tenantId: string, id: string): Promise<Shop | Refusal> {
  const shops = await readShops(sql, tenantId)
  const shop = shops.find((candidate) => candidate.id === id)
  return shop ?? new Refusal(404, 'NOT_FOUND', { message: '门店不存在' })
}

async function endDefault(sql: Sql, tenantId: string): Promise<void> {
  for (const { id, isDefault } of await readShops(sql, tenantId)) {
    // Skips shops that aren't the default, so they get no needless change.
    if (!isDefault) continue
    await changeRow(sql, { tenantId, table: 'shops', id, changes: { is_default: false } })
  }
}
