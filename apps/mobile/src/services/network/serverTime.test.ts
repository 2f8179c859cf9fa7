import { expect, it, vi } from 'vitest'
import { keyValue } from '../testDevice'
import { getLastSeenServerTime, recordServerTime, SERVER_TIME_STORAGE_KEY } from './serverTime'

vi.mock('../../platform/keyValue', () => import('../testDevice'))

it('the clock of the server goes on from the last run and never back', async () => {
  const noon = Date.UTC(2026, 0, 5, 12)
  await keyValue.set(SERVER_TIME_STORAGE_KEY, String(noon))
  await recordServerTime('Mon, 05 Jan 2026 11:00:00 GMT')
  expect(getLastSeenServerTime()).toBe(noon)

  await recordServerTime('Mon, 05 Jan 2026 12:00:01 GMT')
  await recordServerTime('soon')
  await recordServerTime(null)
  expect(getLastSeenServerTime()).toBe(noon + 1000)
  expect(await keyValue.get(SERVER_TIME_STORAGE_KEY)).toBe(String(noon + 1000))
})
