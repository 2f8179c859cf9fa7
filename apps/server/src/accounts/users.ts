/** People with an account: one phone, one user, in one business at a time. */

import { generateId } from '@corvane/shared/catalog'
import { USER_STATUS } from '@corvane/shared/records'
import type { Sql } from '../database/database'
import { takeStamps } from '../database/stamps'
import { closeSessions } from './sessions'
import { insertRows, removeRows } from './sharedRows'

export interface ShopRole {
  readonly shopId: string
  readonly roleId: string
  readonly isDefault: boolean
}

export interface NewUser {
  readonly tenantId: string
  readonly name: string
  readonly phone: string
  /** Without one the user signs in by SMS and is asked to choose a password. */
  readonly passwordHash?: string | undefined
  readonly inviterPhone?: string | undefined
  readonly shopRoles: readonly ShopRole[]
  readonly createdBy?: string | undefined
}

/** The new user's id, or nothing when the phone has an account already. */
export async function createUser(sql: Sql, user: NewUser): Promise<string | undefined> {
  const { tenantId, name, phone, passwordHash = null, inviterPhone = null } = user
  const userId = generateId()
  const [account] = await sql.query(
    `insert into account (user_id, phone, password_hash, inviter_phone, is_confirmed)
     values ($1, $2, $3, $4, $5) on conflict (phone) do nothing returning user_id`,
    // Only its owner knows whether a phone that a colleague has entered is theirs.
    [userId, phone, passwordHash, inviterPhone, user.createdBy === undefined],
  )
  if (!account) return undefined
  const status = passwordHash ? USER_STATUS.ACTIVE : USER_STATUS.PENDING_PASSWORD
  await insertRows(sql, tenantId, 'users', [{ id: userId, name, status }])
  await addToShops(sql, { ...user, userId })
  return userId
}

export async function addToShops(
  sql: Sql,
  work: Pick<NewUser, 'tenantId' | 'shopRoles' | 'createdBy'> & { readonly userId: string },
): Promise<void> {
  const links = work.shopRoles.map(({ shopId, roleId, isDefault }) => ({
    user_id: work.userId,
    shop_id: shopId,
    role_id: roleId,
    is_default: isDefault,
    ...(work.createdBy && { created_by: work.createdBy }),
  }))
  await insertRows(sql, work.tenantId, 'user_shops', links)
}

/** The phone is free again. The user's devices learn of it by their next request, and forget the data. */
export async function deleteUser(sql: Sql, tenantId: string, userId: string): Promise<void> {
  await removeFromShops(sql, tenantId, userId)
  await removeRows(sql, tenantId, 'users', [userId])
  await sql.query('delete from account where user_id = $1', [userId])
}

/**
 * Takes a member of the staff out of the business. Who had a business of their own before they joined this
 * one is back there at the next sign-in.
 */
export async function dismissUser(sql: Sql, tenantId: string, userId: string): Promise<void> {
  const [own] = await sql.query<{ readonly tenant_id: string }>(
    `select tenant_id from user_shops
     where user_id = $1 and tenant_id <> $2 and not is_deleted order by created_at desc limit 1`,
    [userId, tenantId],
  )
  if (!own) return deleteUser(sql, tenantId, userId)
  await removeFromShops(sql, tenantId, userId)
  await moveUser(sql, userId, own.tenant_id)
}

/**
 * The shop roles in the old business stay, and count again if the user ever returns. Whom it has disabled may work
 * everywhere else.
 */
export async function moveUser(sql: Sql, userId: string, tenantId: string): Promise<void> {
  const stamp = await takeStamps(sql, tenantId, 1)
  await sql.query(
    `update users set tenant_id = $1, last_modified = $2, status = case
       when exists (select from account where user_id = $3 and password_hash is not null) then $4 else $5 end
     where id = $3`,
    [tenantId, stamp, userId, USER_STATUS.ACTIVE, USER_STATUS.PENDING_PASSWORD],
  )
  await closeSessions(sql, userId)
}

/** Nobody comes in on the word of somebody who was shut out. */
export async function withdrawInvitationsBy(
  sql: Sql,
  tenantId: string,
  userId: string,
): Promise<void> {
  await sql.query('delete from invitation where tenant_id = $1 and inviter_id = $2', [
    tenantId,
    userId,
  ])
}

async function removeFromShops(sql: Sql, tenantId: string, userId: string): Promise<void> {
  await withdrawInvitationsBy(sql, tenantId, userId)
  const links = await sql.query<{ readonly id: string }>(
    'select id from user_shops where tenant_id = $1 and user_id = $2 and not is_deleted',
    [tenantId, userId],
  )
  const ids = links.map(({ id }) => id)
  await removeRows(sql, tenantId, 'user_shops', ids)
}
