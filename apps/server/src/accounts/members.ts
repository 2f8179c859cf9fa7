/** Users as members of their business: the shops they work in and what they may do there. */

import { parseStoredJson, SYSTEM_ROLES } from '@corvane/shared/records'
import { z } from 'zod'
import type { Sql } from '../database/database'

export interface Member {
  readonly userId: string
  readonly tenantId: string
  readonly name: string
  /** Empty once the account is deleted. */
  readonly phone: string
  readonly hasPassword: boolean
  readonly status: string
  readonly isDeleted: boolean
  readonly lastModified: number
  /** Holds the owner's role, and with it every right in every shop. */
  readonly isSuperAdmin: boolean
  /** The default shop first. */
  readonly shops: readonly MemberShop[]
}

export interface MemberShop {
  readonly id: string
  readonly name: string
  readonly isDefault: boolean
  readonly role: MemberRole
}

export interface MemberRole {
  readonly id: string
  readonly name: string
  readonly permissions: readonly string[]
}

interface UserRow {
  readonly tenant_id: string
  readonly name: string
  readonly phone: string
  readonly has_password: boolean
  readonly status: string
  readonly is_deleted: boolean
  readonly last_modified: number
}

interface ShopRow {
  readonly id: string
  readonly name: string
  readonly is_default: boolean
  readonly role_id: string | null
  readonly role_name: string
  readonly role_code: string | null
  readonly permissions: string
}

const permissionsSchema = z.array(z.string()).catch([])

export async function readMember(sql: Sql, userId: string): Promise<Member | undefined> {
  const [user] = await sql.query<UserRow>(
    `select u.tenant_id, u.name, coalesce(a.phone, '') as phone,
       a.password_hash is not null as has_password, u.status, u.is_deleted, u.last_modified
     from users u left join account a on a.user_id = u.id where u.id = $1`,
    [userId],
  )
  if (!user) return undefined
  const rows = await readShops(sql, user.tenant_id, userId)
  const ownerRow = rows.find((row) => row.role_code === SYSTEM_ROLES.SUPER_ADMIN)
  return {
    userId,
    tenantId: user.tenant_id,
    name: user.name,
    phone: user.phone,
    hasPassword: user.has_password,
    status: user.status,
    isDeleted: user.is_deleted,
    lastModified: user.last_modified,
    isSuperAdmin: ownerRow !== undefined,
    shops: rows.flatMap((row) => {
      const role = roleOf(ownerRow ?? row)
      return role ? [{ id: row.id, name: row.name, isDefault: row.is_default, role }] : []
    }),
  }
}

/** Every shop of the business, with the user's role in it where there is one. */
function readShops(sql: Sql, tenantId: string, userId: string): Promise<readonly ShopRow[]> {
  return sql.query<ShopRow>(
    `select s.id, s.name, coalesce(work.is_default, false) as is_default,
       work.role_id, work.role_name, work.role_code, work.permissions
     from shops s left join (
       select u.shop_id, u.is_default, r.id as role_id, r.name as role_name, r.code as role_code,
         r.permissions
       from user_shops u join roles r on r.id = u.role_id and r.tenant_id = u.tenant_id
       where u.tenant_id = $1 and u.user_id = $2 and not u.is_deleted and not r.is_deleted
     ) work on work.shop_id = s.id
     where s.tenant_id = $1 and not s.is_deleted
     order by is_default desc, s.created_at, s.id`,
    [tenantId, userId],
  )
}

function roleOf(row: ShopRow): MemberRole | undefined {
  if (row.role_id === null) return undefined
  const permissions = permissionsSchema.parse(parseStoredJson(row.permissions))
  return { id: row.role_id, name: row.role_name, permissions }
}
