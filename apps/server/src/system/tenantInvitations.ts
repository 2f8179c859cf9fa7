/*
 * Withdraws one invitation of the caller's tenant, once the caller's rights have been held against
 * the shops it names.
 */
import type { Caller } from '../accounts/caller'
import { readInvitations, withdrawInvitation } from '../accounts/invitations'
import { Refusal } from '../accounts/refusal'
import type { Sql } from '../database/database'
import { refuseWiderRights } from './rights'

/** Takes back what the business has offered, by somebody who could offer it as well. */
export async function withdraw(sql: Sql, caller: Caller, id: string): Promise<Refusal | undefined> {
  const invitations = await readInvitations(sql, { tenantId: caller.tenantId })
  // Searching the tenant's own list gives another tenant's id the same 404 as an unknown one.
  const invitation = invitations.find((candidate) => candidate.id === id)
  if (!invitation) return new Refusal(404, 'INVITATION_NOT_FOUND')
  // The permissions stay empty, so the check hears which shops are meant, not what the offered
  // roles allow.
  const rights = invitation.shopRoles.map(({ shopId }) => ({ shopId, permissions: [] }))
  const refusal = refuseWiderRights(caller, 'settings.staff.create', rights)
  if (refusal) return refusal
  await withdrawInvitation(sql, caller.tenantId, id)
  return undefined
}
