import {
  AI_ASSISTANT_ENABLED_SETTINGS_KEY,
  aiAssistantEnabledFromSettings,
  VOICE_CLOUD_ASR_ENABLED_SETTINGS_KEY,
  voiceCloudAsrEnabledFromSettings,
} from '@corvane/shared/records'
import type { Sql } from '../database/database'

/** The settings of a business as one JSON object; the shared readers know its keys and their defaults. */
export async function readTenantSettings(sql: Sql, tenantId: string): Promise<unknown> {
  const [row] = await sql.query<{ readonly settings: unknown }>(
    'select settings from tenant_settings where tenant_id = $1',
    [tenantId],
  )
  return row?.settings
}

/** This server always has an assistant, so it is there unless a business has it switched off. */
export function isAssistantEnabled(settings: unknown): boolean {
  const usual = { [AI_ASSISTANT_ENABLED_SETTINGS_KEY]: true }
  return aiAssistantEnabledFromSettings(Object.assign(usual, settings))
}

/** The same where the server has a recogniser. */
export function isCloudSpeechEnabled(settings: unknown): boolean {
  const usual = { [VOICE_CLOUD_ASR_ENABLED_SETTINGS_KEY]: true }
  return voiceCloudAsrEnabledFromSettings(Object.assign(usual, settings))
}
