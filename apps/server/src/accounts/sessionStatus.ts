/*
 * Answers a device's regular poll with a small summary of its user, tenant and open invitations.
 * The member arrives already read, so the queries made here are for invitations, tenant settings
 * and one tenant column. The device can compare the revision and the modification time with those
 * it holds.
 */
import {
  type authSessionStatusDataSchema,
  newArrivalsHomeEnabledFromSettings,
  type TenantFeatureFlags,
} from '@corvane/shared/records'
import type { z } from 'zod'
import type { Sql } from '../database/database'
import { readInvitations } from './invitations'
import type { Member } from './members'
import { permissionsRevision } from './profile'
import { isAssistantEnabled, isCloudSpeechEnabled, readTenantSettings } from './tenantSettings'

export interface ServerAbilities {
  readonly recognisesSpeech: boolean
}

/** What a device asks every half minute: whether anything has changed for its user. */
export async function readSessionStatus(
  sql: Sql,
  member: Member,
  abilities: ServerAbilities,
): Promise<z.infer<typeof authSessionStatusDataSchema>> {
  const invitations = await readInvitations(sql, { phone: member.phone })
  return {
    session: { state: 'active' },
    userLastModified: String(member.lastModified),
    permissionsRevision: permissionsRevision(member),
    pendingInvitationsCount: invitations.length,
    tenantFeatureFlags: await readFeatureFlags(sql, member.tenantId, abilities),
  }
}

async function readFeatureFlags(
  sql: Sql,
  tenantId: string,
  { recognisesSpeech }: ServerAbilities,
): Promise<TenantFeatureFlags> {
  const settings = await readTenantSettings(sql, tenantId)
  // A tenant without a row, or with null in this column, still has voice input: only an explicit
  // false turns it off. Cloud speech needs both the server's ability and the tenant's setting.
  const [tenant] = await sql.query<{ readonly voice_input_enabled: boolean }>(
    'select voice_input_enabled from tenants where id = $1',
    [tenantId],
  )
  return {
    aiAssistantEnabled: isAssistantEnabled(settings),
    voiceInputEnabled: tenant?.voice_input_enabled !== false,
    newArrivalsHomeEnabled: newArrivalsHomeEnabledFromSettings(settings),
    voiceCloudAsrEnabled: recognisesSpeech && isCloudSpeechEnabled(settings),
  }
}
