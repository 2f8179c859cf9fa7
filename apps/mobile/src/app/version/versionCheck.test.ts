/*
 * Drives the version check with a fake clock and fetch, but through the real upgrade store, whose
 * state lasts from one test to the next. The check itself is made anew each time and so remembers
 * no earlier asking.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { hostValues } from '../../services/testDevice'
import {
  getForceUpgradeStatus,
  getVersionGateStatus,
  reportForceUpgradeRequired,
} from './upgradeStore'
import { createVersionCheck } from './versionCheck'

const haltSync = vi.hoisted(() => vi.fn())
vi.mock('../../services/sync/requests/syncStore', () => ({
  useSyncStore: { getState: () => ({ haltSync }) },
}))
vi.mock('../../platform/runtimeConfigModule', () => import('../../services/testDevice'))

const SIX_HOURS = 21_600_000
const fetchPolicy = vi.fn(async () => ({ minVersion: '1.0' }))
let now = 1_700_000_000_000
let check: () => Promise<void>

beforeEach(() => {
  hostValues.environment = 'production'
  vi.clearAllMocks()
  check = createVersionCheck({ fetchPolicy, now: () => now })
})

it('a shop without a network opens, and the next return to the application asks again', async () => {
  // Holds only while no event has reached the shared store, so this test has to run first.
  expect(getVersionGateStatus().isVersionGatePending).toBe(true)
  fetchPolicy.mockRejectedValueOnce(new Error('offline'))
  await check()
  expect(getVersionGateStatus().isVersionGateBlocking).toBe(false)
  // The failure left no time of checking, so the first call asks again; the second is dropped
  // while that one runs.
  await Promise.all([check(), check()])
  expect(fetchPolicy).toHaveBeenCalledTimes(2)
})

it('asks once in six hours', async () => {
  await check()
  now += SIX_HOURS - 1
  await check()
  expect(fetchPolicy).toHaveBeenCalledTimes(1)
  now += 1
  await check()
  expect(fetchPolicy).toHaveBeenCalledTimes(2)
})

it('a refused version asks every time until the server lets it in, and synchronises nothing meanwhile', async () => {
  await check()
  reportForceUpgradeRequired()
  fetchPolicy.mockRejectedValueOnce(new Error('offline')).mockResolvedValueOnce({ minVersion: '9' })
  await check()
  await check()
  expect(getForceUpgradeStatus()).toEqual({ needsForceUpgrade: true, policy: { minVersion: '9' } })
  // One halt each for the report, the failed check and the force verdict.
  expect(haltSync).toHaveBeenCalledTimes(3)
  await check()
  expect(getForceUpgradeStatus().needsForceUpgrade).toBe(false)
})
