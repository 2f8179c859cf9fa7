/** What a business's roles allow. The three that every business starts with are fixed. */

import { generateId } from '@corvane/shared/catalog'
import type { roleInputSchema, SystemRole } from '@corvane/shared/records'
import type { z } from 'zod'
import type { Caller } from '../accounts/caller'
import { Refusal } from '../accounts/refusal'
import { insertRows, removeRows } from '../accounts/sharedRows'
import type { Sql } from '../database/database'
import { changeRow } from './changeRow'
import { refuseWiderRights } from './rights'
import { refuseTakenName } from './takenName'

type RoleInput = z.infer<typeof roleInputSchema>

const TAKEN = '已有同名角色'

/**
 * Deleted roles are left out, so they read as missing and their names can be used again. The fixed
 * roles come first, then the business's own by age.
 */
export function readRoles(sql: Sql, tenantId: string): Promise<readonly SystemRole[]> {
  return sql.query(
    `select id, tenant_id as "tenantId", code, name, description, permissions::jsonb as permissions,
       is_system as "isSystem", is_deleted as "isDeleted"
     from roles where tenant_id = $1 and not is_deleted
     order by is_system desc, created_at, last_modified`,
    [tenantId],
  )
}

/**
 * Searches only the tenant's own list, so the id of another business's role gives the same 404 as
 * an unknown one.
 */
export async function readRole(sql: Sql, tenantId: string, id: string) {
  const roles = await readRoles(sql, tenantId)
  return roles.find((role) => role.id === id) ?? notFound()
}

export async function createRole(
  sql: Sql,
  caller: Caller,
  input: RoleInput,
): Promise<SystemRole | Refusal> {
  const { tenantId, shopId } = caller
  // A new role is used nowhere yet, so it is measured against the shop that the caller is in. The
  // names are read only if the rights suffice, since `??` stops at the first refusal.
  const refusal =
    refuseWiderRights(caller, 'settings.role.create', [{ ...input, shopId }]) ??
    refuseTakenName(await readRoles(sql, tenantId), input, TAKEN)
  if (refusal) return refusal
  const id = generateId()
  await insertRows(sql, tenantId, 'roles', [{ id, is_system: false, ...columnsOf(input) }])
  return readRole(sql, tenantId, id)
}

/** The change reaches everybody who has the role, so the caller needs its rights wherever it is used. */
export async function updateRole(
  sql: Sql,
  caller: Caller,
  id: string,
  input: RoleInput,
): Promise<SystemRole | Refusal> {
  const { tenantId } = caller
  const role = await readOwnRole(sql, tenantId, id)
  if (role instanceof Refusal) return role
  // Old and new permissions count together, so nobody can take away a right that they lack either.
  // Changing a role from sales.view to sales.void needs both, besides the permission to edit
  // roles.
  const permissions = [...role.permissions, ...input.permissions]
  // The caller's own shop is always in the list. Without it, a role that nobody has would give an
  // empty list, and the check would pass for everybody.
  const shopIds = [caller.shopId, ...(await readShopsOf(sql, tenantId, id))]
  const rights = shopIds.map((shopId) => ({ shopId, permissions }))
  const refusal =
    refuseWiderRights(caller, 'settings.role.edit', rights) ??
    refuseTakenName(await readRoles(sql, tenantId), { ...input, id }, TAKEN)
  if (refusal) return refusal
  await changeRow(sql, { tenantId, table: 'roles', id, changes: columnsOf(input) })
  return readRole(sql, tenantId, id)
}

export async function deleteRole(
  sql: Sql,
  { tenantId }: Caller,
  id: string,
): Promise<Refusal | undefined> {
  const role = await readOwnRole(sql, tenantId, id)
  if (role instanceof Refusal) return role
  // Deleting a role in use would leave links or invitations pointing to a role that readRoles no
  // longer returns.
  if ((await readShopsOf(sql, tenantId, id)).length > 0) {
    const message = '仍有员工或邀请使用此角色，请先为他们更换角色'
    return new Refusal(409, 'INVALID_STATUS_TRANSITION', { message })
  }
  await removeRows(sql, tenantId, 'roles', [id])
  return undefined
}

function columnsOf({ name, description, permissions }: RoleInput) {
  // The list is written as JSON text, which readRoles casts to jsonb.
  return { name, description, permissions: JSON.stringify(permissions) }
}

/** One that the business made itself. */
async function readOwnRole(sql: Sql, tenantId: string, id: string): Promise<SystemRole | Refusal> {
  const role = await readRole(sql, tenantId, id)
  // A Refusal passes through unchanged, so a missing role stays a 404 and only a fixed one becomes
  // a 409.
  if (role instanceof Refusal || !role.isSystem) return role
  return new Refusal(409, 'INVALID_STATUS_TRANSITION', { message: '系统角色不能修改或删除' })
}

/** Where somebody works in the role, or is invited to. */
async function readShopsOf(sql: Sql, tenantId: string, roleId: string): Promise<readonly string[]> {
  // `union` drops repeated shops, so a shop with five people in the role is checked once.
  const shops = await sql.query<{ readonly shop_id: string }>(
    `select shop_id from user_shops where tenant_id = $1 and role_id = $2 and not is_deleted
     union
     select work.shop_id from invitation_shop work join invitation i on i.id = work.invitation_id
     where i.tenant_id = $1 and work.role_id = $2`,
    [tenantId, roleId],
  )
  return shops.map(({ shop_id }) => shop_id)
}

function notFound(): Refusal {
  return new Refusal(404, 'NOT_FOUND', { message: '角色不存在' })
}
