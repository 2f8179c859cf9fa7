/*
 * Subscribes a component to one flag, so that a change of another doesn't draw it again.
 */
import type { TenantFeatureFlags } from '@corvane/shared/records'
import { useTenantFeatureFlagsStore } from './tenantFeatureFlags'

export function useTenantFeatureFlag(key: keyof TenantFeatureFlags): boolean {
  return useTenantFeatureFlagsStore((flags) => flags[key])
}
