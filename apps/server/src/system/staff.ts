/*
 * Edits and removes a tenant's staff on behalf of a caller. Both operations read the target
 * through readSubordinate under their own permission, pass refuseLeaving when the person would
 * lose access, and only then write. Refusals are returned as values, not thrown, so each one must
 * be checked before the next step runs.
 */
import { type SystemStaff, USER_STATUS, type updateStaffSchema } from '@corvane/shared/records'
import type { z } from 'zod'
import type { Caller } from '../accounts/caller'
import { readMember } from '../accounts/members'
import { Refusal } from '../accounts/refusal'
import { dismissUser, withdrawInvitationsBy } from '../accounts/users'
import type { Sql } from '../database/database'
import { changeRow } from './changeRow'
import { readColleague, readSubordinate, refuseLosingOwner } from './colleagues'

export async function updateStaff(
  sql: Sql,
  caller: Caller,
  id: string,
  { name, status }: z.infer<typeof updateStaffSchema>,
): Promise<SystemStaff | Refusal> {
  const { tenantId } = caller
  const colleague = await readSubordinate(sql, caller, 'settings.staff.edit', id)
  if (colleague instanceof Refusal) return colleague
  // False for any status but 'disabled', so renaming or reactivating somebody skips this check.
  const refusal = status === 'disabled' && (await refuseLeaving(sql, caller, colleague))
  if (refusal) return refusal
  // Comes after both refusals, so that a refused request leaves the person's invitations standing.
  if (status === 'disabled') await withdrawInvitationsBy(sql, tenantId, id)
  // An absent or empty field spreads nothing: { name: '' } leaves the stored name as it is.
  const changes = {
    ...(name && { name }),
    ...(status && { status: await resolveStatus(sql, id, status) }),
  }
  await changeRow(sql, { tenantId, table: 'users', id, changes })
  return readColleague(sql, tenantId, id)
}

export async function dismiss(sql: Sql, caller: Caller, id: string): Promise<Refusal | undefined> {
  const colleague = await readSubordinate(sql, caller, 'settings.staff.delete', id)
  if (colleague instanceof Refusal) return colleague
  const refusal = await refuseLeaving(sql, caller, colleague)
  if (refusal) return refusal
  await dismissUser(sql, caller.tenantId, id)
  return undefined
}

async function refuseLeaving(
  sql: Sql,
  { tenantId, userId }: Caller,
  leaving: SystemStaff,
): Promise<Refusal | undefined> {
  if (leaving.id !== userId) return refuseLosingOwner(sql, tenantId, leaving)
  return new Refusal(409, 'INVALID_STATUS_TRANSITION', { message: '不能停用或移除自己' })
}

/** Who comes back without ever having had a password is still to choose one. */
async function resolveStatus(sql: Sql, id: string, status: 'active' | 'disabled'): Promise<string> {
  if (status === 'disabled') return USER_STATUS.DISABLED
  // Somebody who isn't found counts as having no password, and so gets PENDING_PASSWORD too.
  const member = await readMember(sql, id)
  return member?.hasPassword ? USER_STATUS.ACTIVE : USER_STATUS.PENDING_PASSWORD
}
