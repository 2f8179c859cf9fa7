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

const permissionsSchema = z.array(z.string()).catch([])

/** As a role holds them. */
export function readPermissions(json: string): readonly string[] {
  return permissionsSchema.parse(parseStoredJson(json))
}

/** What `MEMBERS` gives. */
export interface MemberRow {
  readonly user_id: string
  readonly tenant_id: string
  readonly name: string
  readonly phone: string
  readonly has_password: boolean
  readonly status: string
  readonly is_deleted: boolean
  readonly last_modified: number
  readonly shops: readonly ShopRow[]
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

/**
 * Every user with all shops of the business and the user's role in each, where there is one. A single statement:
 * every request begins with it.
 */
export const MEMBERS = `
  select u.id as user_id, u.tenant_id, u.name, coalesce(a.phone, '') as phone,
    a.password_hash is not null as has_password, u.status, u.is_deleted, u.last_modified,
    (select coalesce(json_agg(json_build_object('id', s.id, 'name', s.name,
         'is_default', coalesce(work.is_default, false), 'role_id', r.id, 'role_name', r.name,
         'role_code', r.code, 'permissions', r.permissions)
         order by coalesce(work.is_default, false) desc, s.created_at, s.id), '[]')
     from shops s left join (
       user_shops work join roles r on r.id = work.role_id and r.tenant_id = work.tenant_id and not r.is_deleted
     ) on work.shop_id = s.id and work.tenant_id = u.tenant_id and work.user_id = u.id and not work.is_deleted
     where s.tenant_id = u.tenant_id and not s.is_deleted) as shops
  from users u left join account a on a.user_id = u.id`

export async function readMember(sql: Sql, userId: string): Promise<Member | undefined> {
  const [row] = await sql.query<MemberRow>(`${MEMBERS} where u.id = $1`, [userId])
  return row && memberOf(row)
}

export function memberOf(row: MemberRow): Member {
  const ownerRow = row.shops.find((shop) => shop.role_code === SYSTEM_ROLES.SUPER_ADMIN)
  return {
    userId: row.user_id,
    tenantId: row.tenant_id,
    name: row.name,
    phone: row.phone,
    hasPassword: row.has_password,
    status: row.status,
    isDeleted: row.is_deleted,
    lastModified: row.last_modified,
    isSuperAdmin: ownerRow !== undefined,
    shops: row.shops.flatMap((shop) => {
      const role = roleOf(ownerRow ?? shop)
      return role ? [{ id: shop.id, name: shop.name, isDefault: shop.is_default, role }] : []
    }),
  }
}

function roleOf(row: ShopRow): MemberRole | undefined {
  if (row.role_id === null) return undefined
  return { id: row.role_id, name: row.role_name, permissions: readPermissions(row.permissions) }
}
