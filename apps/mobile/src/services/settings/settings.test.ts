/*
 * Plays saving, loading and restarting through against a simulated device and servers held in
 * memory, and checks which value holds afterwards. The settings and their stores live at module
 * level and are shared by the tests, so each test works under a scope of its own. Most tests make
 * an endpoint fail or answer in a chosen way, run saveSetting or loadSetting, then look at the
 * words shown and at whether the edit still waits.
 */
import { DEFAULT_SPEC_AXIS_LABELS } from '@corvane/shared/records'
import { beforeEach, expect, it, vi } from 'vitest'
import { buildHttpError } from '../network/apiError'
import { setSessionUser } from '../session/authState'
import { clerk, keyValue } from '../testDevice'
import { loadSetting, saveSetting } from './exchangeSetting'
import { pricingScope, purchasePricing, usePurchasePricingConfigStore } from './purchasePricing'
import { readCurrentSpecAxisLabels, specAxisLabels } from './specAxisLabels'
import { enterTenantSettings, restoreTenantSettings } from './tenantSettings'

vi.mock('../../platform/deviceSecrets', () => import('../testDevice'))
vi.mock('../../platform/keyValue', () => import('../testDevice'))
vi.mock('../../platform/runtimeConfigModule', () => import('../testDevice'))

const ANYTIME = { token: 'token', shopId: 'shop-1' }
const OLD = { color: '颜色', size: '尺码' }
const EDIT = { color: '面料', size: '长度' }
/**
 * A plain Error carries no status, so saveSetting takes it for a missing answer and keeps the edit
 * pending instead of throwing.
 */
const offline = () => Promise.reject(new Error('Network request failed'))

/** A server that keeps one setting. */
function serverWith(labels: typeof OLD) {
  // A send replaces this value, so a later fetch shows whether the edit arrived.
  let kept = labels
  const fetch = vi.fn(async () => kept)
  const send = vi.fn(async (edit: typeof OLD) => {
    kept = edit
    return kept
  })
  return { fetch, send }
}

/**
 * A new number gives a new scope, since entries kept by earlier tests stay in the settings' maps.
 */
let tenants = 0
let scope: string

beforeEach(async () => {
  tenants += 1
  scope = `tenant-${tenants}`
  await restoreTenantSettings(keyValue)
  enterTenantSettings({ ...ANYTIME, tenantId: scope })
})

it('words changed offline hold at once, and reach the server before its own are read', async () => {
  const endpoint = serverWith(OLD)
  const exchange = { setting: specAxisLabels, endpoint, scope }
  expect(await saveSetting({ ...exchange, endpoint: { ...endpoint, send: offline } }, EDIT)).toBe(
    false,
  )
  expect(readCurrentSpecAxisLabels()).toEqual(EDIT)
  // The waiting edit goes out first. Its failure is thrown on before fetch is reached, so the old
  // words can't replace the edit.
  await expect(
    loadSetting({ ...exchange, endpoint: { ...endpoint, send: offline } }),
  ).rejects.toThrow()
  expect(specAxisLabels.read(scope)).toMatchObject({ value: EDIT, isPending: true })

  await loadSetting(exchange)
  expect(await endpoint.fetch()).toEqual(EDIT)
  expect(specAxisLabels.read(scope)).toEqual({ value: EDIT, isPending: false })
})

it('the server hears how old an edit is, and what was set since then holds', async () => {
  const newer = { color: '花色', size: '尺寸' }
  const endpoint = { ...serverWith(OLD), send: vi.fn(async () => newer) }
  const exchange = { setting: specAxisLabels, endpoint, scope }
  // With the clock stopped the age comes out exact: edited at t, sent at t + 60 000, so editedAgo
  // is 60 000.
  vi.useFakeTimers()
  await saveSetting({ ...exchange, endpoint: { ...endpoint, send: offline } }, EDIT)
  vi.advanceTimersByTime(60_000)
  await loadSetting(exchange)
  vi.useRealTimers()
  expect(endpoint.send).toHaveBeenCalledWith(EDIT, { params: { editedAgo: 60_000 } })
  expect(readCurrentSpecAxisLabels()).toEqual(newer)
})

it('an edit that the server refuses gives way to what the server has', async () => {
  const endpoint = {
    ...serverWith(OLD),
    send: () => Promise.reject(buildHttpError(403, { message: '没有权限' })),
  }
  const exchange = { setting: specAxisLabels, endpoint, scope }
  await expect(saveSetting(exchange, EDIT)).rejects.toThrow('没有权限')
  // A refused save keeps nothing, so the default words show, which OLD has to equal.
  expect(readCurrentSpecAxisLabels()).toEqual(OLD)
  // Without an editorId the edit counts as the user's own while nobody is signed in. The 403 then
  // makes sendEdit return false, and loadSetting goes on to fetch OLD.
  specAxisLabels.keep(scope, { value: EDIT, isPending: true })
  await loadSetting(exchange)
  expect(specAxisLabels.read(scope)).toEqual({ value: OLD, isPending: false })
})

it("an owner's edit waits while a clerk is signed in, who may not send it", async () => {
  const endpoint = serverWith(OLD)
  const exchange = { setting: specAxisLabels, endpoint, scope }
  const visitor = { ...clerk, token: 'token' }
  const owner = { ...visitor, id: 'owner' }
  setSessionUser(owner)
  await saveSetting({ ...exchange, endpoint: { ...endpoint, send: offline } }, EDIT)
  setSessionUser(visitor)
  const refuse = () => Promise.reject(buildHttpError(403, { message: '没有权限' }))
  // The edit is the owner's, so the clerk's 403 makes sendEdit return true: loadSetting stops
  // there, without fetching, and the edit goes on waiting.
  await loadSetting({ ...exchange, endpoint: { ...endpoint, send: refuse } })
  expect(readCurrentSpecAxisLabels()).toEqual(EDIT)
  setSessionUser(owner)
  await loadSetting(exchange)
  expect(await endpoint.fetch()).toEqual(EDIT)
  // The session outlives the test, and the others count on nobody being signed in.
  setSessionUser(undefined)
})

it('an edit made while the settings are being read is not overwritten by them', async () => {
  const endpoint = {
    ...serverWith(OLD),
    // The edit lands after loadSetting has first read the setting and before the answer arrives.
    // The second read finds it pending, and OLD is dropped.
    fetch: async () => {
      specAxisLabels.keep(scope, { value: EDIT, isPending: true })
      return OLD
    },
  }
  await loadSetting({ setting: specAxisLabels, endpoint, scope })
  expect(readCurrentSpecAxisLabels()).toEqual(EDIT)
})

it('each shop suggests prices by its own rule, also after a start without a network', async () => {
  const pricing = () => usePurchasePricingConfigStore.getState()
  pricing().applyConfigForSession(scope, 'shop-1', { markupRatePercent: 30, tailDigit: 8 })
  pricing().markPendingForScope(scope, 'shop-1')
  // 95 plus 30 percent is 123.5, and 128 is the next whole price above it that ends in 8.
  expect(pricing().calculateSuggestedRetailPrice(95)).toBe(128)
  // Nothing is kept for this shop, so the unconfigured defaults show instead of the rule of
  // shop-1.
  pricing().setShopContext('shop-2', scope)
  expect(pricing()).toMatchObject({ markupRatePercent: 50, tailDigit: null, configured: false })

  // The imports below now build new modules with empty maps. Only what was written to keyValue,
  // which is still the same object, can bring the rule back.
  vi.resetModules()
  const restarted = await import('./tenantSettings')
  const { usePurchasePricingConfigStore: store } = await import('./purchasePricing')
  await restarted.restoreTenantSettings(keyValue)
  restarted.enterTenantSettings({ ...ANYTIME, tenantId: scope })
  expect(store.getState()).toMatchObject({ markupRatePercent: 30, configured: true })
  expect(purchasePricing.read(pricingScope(scope, 'shop-1'))?.isPending).toBe(true)
})

it('nobody sees the words of the business that was here before', () => {
  // The words stay kept under their scope. Entering undefined only stops showing them.
  specAxisLabels.keep(scope, { value: EDIT, isPending: false })
  enterTenantSettings(undefined)
  expect(readCurrentSpecAxisLabels()).toEqual(DEFAULT_SPEC_AXIS_LABELS)
})
