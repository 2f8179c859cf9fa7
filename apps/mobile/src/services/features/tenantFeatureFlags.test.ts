/*
 * Takes the flag store through merging, reset and the check for cloud speech. The store and the
 * offline flag belong to their modules and outlast a test, so both are put back after each one.
 */
import { TENANT_FEATURE_FLAG_DEFAULTS } from '@corvane/shared/records'
import { afterEach, expect, it } from 'vitest'
import { setCachedIsOffline } from '../offline/offlineFlag'
import {
  applyTenantFeatureFlags,
  isCloudAsrUsable,
  resetTenantFeatureFlags,
  useTenantFeatureFlagsStore,
} from './tenantFeatureFlags'

afterEach(() => {
  resetTenantFeatureFlags()
  setCachedIsOffline(false)
})

it('flags that are not given stay as they are until the user signs out', () => {
  applyTenantFeatureFlags({ aiAssistantEnabled: true })
  applyTenantFeatureFlags({ voiceInputEnabled: false })
  // A call without flags must leave the two changes above in place.
  applyTenantFeatureFlags()
  expect(useTenantFeatureFlagsStore.getState()).toEqual({
    ...TENANT_FEATURE_FLAG_DEFAULTS,
    aiAssistantEnabled: true,
    voiceInputEnabled: false,
  })
  resetTenantFeatureFlags()
  expect(useTenantFeatureFlagsStore.getState()).toEqual(TENANT_FEATURE_FLAG_DEFAULTS)
})

it('cloud speech recognition needs the switch and the network', () => {
  // The network counts as present here, so this false comes from the switch, which is off by
  // default.
  expect(isCloudAsrUsable()).toBe(false)
  applyTenantFeatureFlags({ voiceCloudAsrEnabled: true })
  expect(isCloudAsrUsable()).toBe(true)
  setCachedIsOffline(true)
  expect(isCloudAsrUsable()).toBe(false)
})
