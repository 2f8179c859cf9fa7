/** Who works in the business, in which shops and in which roles. */

import { type Permission, type SystemStaff, USER_STATUS } from '@corvane/shared/records'
import type { Caller } from '../accounts/caller'
import { Refusal } from '../accounts/refusal'
import type { Sql } from '../database/database'
import { grantsAll, refuseWiderRights } from './rights'

export function readStaff(sql: Sql, tenantId: string): Promise<readonly SystemStaff[]> {
  return selectStaff(sql, tenantId, null)
}

export async function readColleague(
  sql: Sql,
  tenantId: string,
  id: string,
): Promise<SystemStaff | Refusal> {
  // An unknown id, another tenant's or a deleted user gives no row, and so the 404.
  const [colleague] = await selectStaff(sql, tenantId, id)
  return colleague ?? new Refusal(404, 'NOT_FOUND', { message: '员工不存在' })
}

/** A colleague whom the caller may change: one who nowhere has rights that the caller lacks. */
export async function readSubordinate(
  sql: Sql,
  caller: Caller,
  permission: Permission,
  id: string,
): Promise<SystemStaff | Refusal> {
  const colleague = await readColleague(sql, caller.tenantId, id)
  if (colleague instanceof Refusal) return colleague
  const rights = colleague.shops.map(rightsIn)
  // Rights are compared shop by shop. Without a refusal the colleague is returned, which spares
  // callers a second read.
  return refuseWiderRights(caller, permission, rights) ?? colleague
}

export function rightsIn({ id, role }: SystemStaff['shops'][number]) {
  return { shopId: id, permissions: role.permissions }
}

/**
 * A business without an owner could never be managed again. Whoever has yet to sign in may open a shop of their own
 * instead, or have another phone than was entered.
 */
export async function refuseLosingOwner(
  sql: Sql,
  tenantId: string,
  leaving: SystemStaff,
): Promise<Refusal | undefined> {
  const staff = await readStaff(sql, tenantId)
  // One shop with a role that grants everything is enough to be an owner.
  const isOwner = ({ shops }: SystemStaff) => shops.some(({ role }) => grantsAll(role))
  // Another owner counts only while active. With two owners of whom one has yet to sign in, the
  // other can't leave.
  const remains = staff.some(
    (other) => other.id !== leaving.id && other.status === USER_STATUS.ACTIVE && isOwner(other),
  )
  // Pass the colleague as they were before the change: with the new roles they would no longer
  // look like an owner, and the last one could go.
  if (remains || !isOwner(leaving)) return undefined
  const message = '企业至少需要保留一位登录过的超级管理员'
  return new Refusal(409, 'INVALID_STATUS_TRANSITION', { message })
}

/**
 * A null id selects all staff of the tenant.
 */
function selectStaff(
  sql: Sql,
  tenantId: string,
  id: string | null,
): Promise<readonly SystemStaff[]> {
  // The left joins keep people without an account or a shop. For those without a shop the filter
  // leaves nothing to aggregate, and coalesce turns the resulting null into an empty list. A link
  // whose shop or role is deleted drops out, so it grants nothing here. The default shop comes
  // first; people without an account come last, because Postgres sorts nulls after other values.
  return sql.query(
    `select u.id, u.name, a.phone, u.status,
       coalesce(jsonb_agg(work.shop order by work.is_default desc, work.created_at, work.id)
         filter (where work.id is not null), '[]') as shops
     from users u
     left join account a on a.user_id = u.id
     left join (
       select link.id, link.user_id, link.is_default, link.created_at,
         jsonb_build_object('id', s.id, 'name', s.name, 'isDefault', link.is_default, 'role',
           jsonb_build_object('id', r.id, 'name', r.name, 'permissions', r.permissions::jsonb))
           as shop
       from user_shops link
       join shops s on s.id = link.shop_id and s.tenant_id = link.tenant_id and not s.is_deleted
       join roles r on r.id = link.role_id and r.tenant_id = link.tenant_id and not r.is_deleted
       where link.tenant_id = $1 and not link.is_deleted
     ) work on work.user_id = u.id
     where u.tenant_id = $1 and not u.is_deleted and ($2::text is null or u.id = $2)
     group by u.id, a.phone, a.created_at
     order by a.created_at, u.id`,
    [tenantId, id],
  )
}
