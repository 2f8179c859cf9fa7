/**
 * Everybody sends work in their own name, save that of a colleague who can't send it any more: whoever may manage
 * staff does that, and the log says so. Only an owner signs for an owner, or voids as a colleague who may not.
 */

import { hasAnyPermission, SYSTEM_ROLES } from '@corvane/shared/records'
import { PRINCIPAL_FIELDS, type SyncRecord } from '@corvane/shared/sync'
import { z } from 'zod'
import type { Caller } from '../accounts/caller'
import { readPermissions } from '../accounts/members'
import type { Sql } from '../database/database'
import type { SyncLog } from './oddRows'
import type { PushedRow } from './rows/pushedRows'
import type { Write } from './rows/storedRows'

/** What each was ever allowed to do: colleagues whose work the caller may send. */
export type AbsentWriters = ReadonlyMap<string, readonly string[]>

/** Of those that the rows name: for an owner all, for others who is or was of the business. */
export async function readAbsentWriters(
  sql: Sql,
  { tenantId, userId, isSuperAdmin, permissions }: Caller,
  rows: readonly PushedRow[],
): Promise<AbsentWriters> {
  if (!hasAnyPermission(permissions, ['settings.staff.edit'])) return new Map()
  const others = new Set(rows.flatMap(({ next }) => writersOf(next)))
  others.delete(userId)
  if (others.size === 0) return new Map()
  // An owner could hire anybody and give them any right. The database doesn't know all who worked here: some came after
  // the backup that was put back.
  if (isSuperAdmin) return new Map([...others].filter(isId).map((id) => [id, ['*']]))
  // Also by roles that they no longer have.
  const colleagues = await sql.query<{
    readonly user_id: string
    readonly roles: readonly string[]
  }>(
    `select work.user_id, json_agg(roles.permissions) as roles
     from user_shops work join roles on roles.id = work.role_id and roles.tenant_id = $1
     where work.tenant_id = $1 and work.user_id in (select json_array_elements_text($2::json))
     group by work.user_id
     having not bool_or(coalesce(not work.is_deleted and roles.code = $3, false))`,
    [tenantId, JSON.stringify([...others]), SYSTEM_ROLES.SUPER_ADMIN],
  )
  return new Map(colleagues.map(({ user_id, roles }) => [user_id, roles.flatMap(readPermissions)]))
}

const isId = (text: string) => z.guid().safeParse(text).success

export function noteAbsentWork(
  log: SyncLog,
  { tenantId, userId }: Caller,
  absentWriters: AbsentWriters,
  writes: readonly Write[],
): void {
  // Who corrects a colleague's document closes its last version, which still names the colleague.
  const rows = writes.filter(({ row }) => row.isLatest !== false)
  const named = rows.flatMap(({ row }) => writersOf(row)).filter((id) => absentWriters.has(id))
  if (named.length === 0) return
  const writtenBy = [...new Set(named)]
  log.warn({ tenantId, sentBy: userId, writtenBy, rows: named.length }, 'Stored work of others')
}

function writersOf(row: SyncRecord): readonly string[] {
  return PRINCIPAL_FIELDS.flatMap((field) => (row[field] ? String(row[field]) : []))
}
