/** What the business has switched on, as last heard from the server. */

import { TENANT_FEATURE_FLAG_DEFAULTS, type TenantFeatureFlags } from '@corvane/shared/records'
import { create } from 'zustand'
import { getCachedIsDeviceOffline } from '../offline/offlineFlag'

export const useTenantFeatureFlagsStore = create<TenantFeatureFlags>(() => ({
  ...TENANT_FEATURE_FLAG_DEFAULTS,
}))

/**
 * Merges into the current flags, so a key that is left out keeps its value.
 */
export function applyTenantFeatureFlags(flags?: Partial<TenantFeatureFlags> | null): void {
  if (flags) useTenantFeatureFlagsStore.setState(flags)
}

/**
 * The true replaces the whole state instead of merging, so nothing but the defaults remains.
 */
export function resetTenantFeatureFlags(): void {
  useTenantFeatureFlagsStore.setState({ ...TENANT_FEATURE_FLAG_DEFAULTS }, true)
}

/**
 * Reads both values at the time of the call and subscribes to neither.
 */
export function isCloudAsrUsable(): boolean {
  return useTenantFeatureFlagsStore.getState().voiceCloudAsrEnabled && !getCachedIsDeviceOffline()
}
