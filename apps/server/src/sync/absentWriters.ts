/**
 * Everybody sends work in their own name, save that of a colleague who can't send it any more: whoever may manage
 * staff does that, and the log says so. Only an owner signs for an owner.
 */

import { hasAnyPermission, SYSTEM_ROLES } from '@corvane/shared/records'
import { PRINCIPAL_FIELDS, type SyncRecord } from '@corvane/shared/sync'
import type { Caller } from '../accounts/caller'
import type { Sql } from '../database/database'
import type { SyncLog } from './oddRows'
import type { PushedRow } from './rows/pushedRows'
import type { Write } from './rows/storedRows'

/** Colleagues named by the rows, now or formerly of the business, whose work the caller may send. */
export async function readAbsentWriters(
  sql: Sql,
  { tenantId, userId, isSuperAdmin, permissions }: Caller,
  rows: readonly PushedRow[],
): Promise<ReadonlySet<string>> {
  if (!hasAnyPermission(permissions, ['settings.staff.edit'])) return new Set()
  const others = new Set(rows.flatMap(({ next }) => writersOf(next)))
  others.delete(userId)
  if (others.size === 0) return others
  const colleagues = await sql.query<{ readonly user_id: string }>(
    `select work.user_id
     from user_shops work left join roles on roles.id = work.role_id and roles.tenant_id = $1
     where work.tenant_id = $1 and work.user_id in (select json_array_elements_text($2::json))
     group by work.user_id
     having $3 or not bool_or(coalesce(not work.is_deleted and roles.code = $4, false))`,
    [tenantId, JSON.stringify([...others]), isSuperAdmin, SYSTEM_ROLES.SUPER_ADMIN],
  )
  return new Set(colleagues.map(({ user_id }) => user_id))
}

export function noteAbsentWork(
  log: SyncLog,
  { tenantId, userId }: Caller,
  absentWriters: ReadonlySet<string>,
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
