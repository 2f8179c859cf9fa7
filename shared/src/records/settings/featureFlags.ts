/** What a business has switched on; it arrives with every session check. */

import { z } from 'zod'

export const TENANT_FEATURE_FLAG_DEFAULTS = {
  aiAssistantEnabled: false,
  voiceInputEnabled: true,
  newArrivalsHomeEnabled: false,
  voiceCloudAsrEnabled: false,
} as const

export type TenantFeatureFlag = keyof typeof TENANT_FEATURE_FLAG_DEFAULTS
export type TenantFeatureFlags = Readonly<Record<TenantFeatureFlag, boolean>>

const flag = z.boolean().optional()

export const tenantFeatureFlagsSchema = z
  .looseObject({
    aiAssistantEnabled: flag,
    voiceInputEnabled: flag,
    newArrivalsHomeEnabled: flag,
    voiceCloudAsrEnabled: flag,
  })
  .transform(mergeTenantFeatureFlags)

export function mergeTenantFeatureFlags(
  received?: Readonly<Record<string, unknown>> | null,
): TenantFeatureFlags {
  const read = (key: TenantFeatureFlag) => {
    const value = received?.[key]
    return typeof value === 'boolean' ? value : TENANT_FEATURE_FLAG_DEFAULTS[key]
  }
  return {
    aiAssistantEnabled: read('aiAssistantEnabled'),
    voiceInputEnabled: read('voiceInputEnabled'),
    newArrivalsHomeEnabled: read('newArrivalsHomeEnabled'),
    voiceCloudAsrEnabled: read('voiceCloudAsrEnabled'),
  }
}
