/**
 * Everybody sends work in their own name, save that of a colleague who can't send it any more: whoever may manage
 * staff does that, and the log says so. Only an owner signs for an owner, or voids as a colleague who may not.
 */

import { hasAnyPermission, SYSTEM_ROLES } from '@corvane/shared/records'
import {
  isLWWTable,
  isTerminalRow,
  PRINCIPAL_FIELDS,
  type SyncRecord,
  trimmedText,
} from '@corvane/shared/sync'
import type { Caller } from '../accounts/caller'
import { readPermissions } from '../accounts/members'
import type { Sql } from '../database/database'
import type { SyncLog } from './oddRows'
import type { PushedRow } from './rows/pushedRows'
import type { Write } from './rows/storedRows'

/** What each was ever allowed to do: colleagues whose work the caller may send. */
export type AbsentWriters = ReadonlyMap<string, readonly string[]>

/** Of those that the rows name, now or formerly of the business. */
export async function readAbsentWriters(
  sql: Sql,
  { tenantId, userId, isSuperAdmin, permissions }: Caller,
  rows: readonly PushedRow[],
): Promise<AbsentWriters> {
  if (!hasAnyPermission(permissions, ['settings.staff.edit'])) return new Map()
  const others = new Set(rows.flatMap(({ next }) => writersOf(next)))
  others.delete(userId)
  if (others.size === 0) return new Map()
  // Also by roles that they no longer have.
  const colleagues = await sql.query<{
    readonly user_id: string
    readonly roles: readonly string[]
  }>(
    `select work.user_id, json_agg(roles.permissions) as roles
     from user_shops work join roles on roles.id = work.role_id and roles.tenant_id = $1
     where work.tenant_id = $1 and work.user_id in (select json_array_elements_text($2::json))
     group by work.user_id
     having $3 or not bool_or(coalesce(not work.is_deleted and roles.code = $4, false))`,
    [tenantId, JSON.stringify([...others]), isSuperAdmin, SYSTEM_ROLES.SUPER_ADMIN],
  )
  // No role tells what it allowed before it was changed. An owner could give them any right.
  const rightsOf = (roles: readonly string[]) =>
    isSuperAdmin ? ['*'] : roles.flatMap(readPermissions)
  return new Map(colleagues.map(({ user_id, roles }) => [user_id, rightsOf(roles)]))
}

/** Documents, goods and money that nobody has signed are the work of whoever sends them. */
export function withSignatures(
  rows: readonly PushedRow[],
  { userId }: Caller,
): readonly PushedRow[] {
  const signed = rows.map((row) => sign(row, userId))
  return signed.some((row, place) => row !== rows[place]) ? signed : rows
}

function sign(row: PushedRow, userId: string): PushedRow {
  const { table, stored, next, changes } = row
  if (isLWWTable(table)) return row
  // What is sent once more stays as it was signed, and a sale stays with who has made it.
  const signatures = stored ?? {
    operatedBy: userId,
    createdBy: next.prevEventId ? '' : userId,
    cancelledBy: isTerminalRow(next) ? userId : '',
  }
  const missing = SIGNATURES.filter(
    (field) => field in next && isBlank(next[field]) && !isBlank(signatures[field]),
  )
  if (missing.length === 0) return row
  const added = Object.fromEntries(missing.map((field) => [field, signatures[field]]))
  const others = changes.filter((field) => !missing.some((own) => own === field))
  return { ...row, next: { ...next, ...added }, changes: others }
}

const SIGNATURES = ['operatedBy', 'createdBy', 'cancelledBy'] as const
const isBlank = (name: unknown) => trimmedText(name) === ''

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
