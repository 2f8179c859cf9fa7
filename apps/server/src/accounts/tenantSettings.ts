import {
  AI_ASSISTANT_ENABLED_SETTINGS_KEY,
  aiAssistantEnabledFromSettings,
  isPlainRecord,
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
  const isSet = isPlainRecord(settings) && AI_ASSISTANT_ENABLED_SETTINGS_KEY in settings
  return !isSet || aiAssistantEnabledFromSettings(settings)
}
