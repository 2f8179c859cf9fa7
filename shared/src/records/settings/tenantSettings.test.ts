import { describe, expect, it } from 'vitest'
import { mergeTenantFeatureFlags, TENANT_FEATURE_FLAG_DEFAULTS } from './featureFlags'
import {
  hangtagCaptureEnabledFromSettings,
  mergePurchasePricingIntoTenantSettings,
  packUnitEnabledFromSettings,
  readPurchasePricingFromTenantSettings,
  specAxisLabelsFromSettings,
} from './tenantSettings'

it.each([
  [
    { color: ' 色 ', size: '码' },
    { color: '色', size: '码' },
  ],
  [
    { color: '色', size: '' },
    { color: '颜色', size: '尺码' },
  ],
  [
    { color: '一二三四五六七八九十一二三', size: '码' },
    { color: '颜色', size: '尺码' },
  ],
  [['色', '码'], { color: '颜色', size: '尺码' }],
])('the axis words %o read as %o', (specAxisLabels, labels) => {
  expect(specAxisLabelsFromSettings({ specAxisLabels })).toEqual(labels)
})

describe("a shop's purchase pricing", () => {
  const defaults = { markupRatePercent: 50, tailDigit: null }

  it.each([
    [undefined, { ...defaults, configured: false }],
    [{}, { ...defaults, configured: true }],
    [
      { markupRatePercent: 0, tailDigit: 9 },
      { markupRatePercent: 0, tailDigit: 9, configured: true },
    ],
    [{ markupRatePercent: 1001 }, { ...defaults, configured: false }],
    [{ tailDigit: 7 }, { ...defaults, configured: false }],
  ])('stored as %o reads as %o', (stored, pricing) => {
    const settings = { purchasePricing: { byShop: { a: stored } } }
    expect(readPurchasePricingFromTenantSettings(settings, 'a')).toEqual(pricing)
  })

  it('is written beside those of the other shops', () => {
    const config = { markupRatePercent: 30, tailDigit: 8 } as const
    const settings = { other: 1, purchasePricing: { byShop: { a: defaults } } }
    expect(mergePurchasePricingIntoTenantSettings(settings, 'b', config)).toEqual({
      other: 1,
      purchasePricing: { byShop: { a: defaults, b: config } },
    })
    expect(mergePurchasePricingIntoTenantSettings({ purchasePricing: 'x' }, 'b', config)).toEqual({
      purchasePricing: { byShop: { b: config } },
    })
  })

  it('is not found under a name that every object has', () => {
    expect(readPurchasePricingFromTenantSettings({}, 'constructor').configured).toBe(false)
  })
})

it('a switch stored as text keeps its default', () => {
  expect(hangtagCaptureEnabledFromSettings({ hangtagCaptureEnabled: 'false' })).toBe(true)
  expect(packUnitEnabledFromSettings({ packUnitEnabled: 'true' })).toBe(false)
})

it('received flags count only as booleans', () => {
  expect(mergeTenantFeatureFlags({ voiceInputEnabled: 'no', other: true })).toEqual(
    TENANT_FEATURE_FLAG_DEFAULTS,
  )
})
