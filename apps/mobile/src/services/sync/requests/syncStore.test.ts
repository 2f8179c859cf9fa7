/*
 * Tests the store with its real scheduler and a test database, while `synchronize` is a mock that
 * plays the engine. Token, network answer and stored pull time decide what a request does, and the
 * tests read the outcome from the store. The store is shared by all tests, so each begins with a
 * new database and a new session.
 */
import type { Database } from '@nozbe/watermelondb'
import { setLastPulledAt } from '@nozbe/watermelondb/sync/impl'
import { beforeEach, expect, it, vi } from 'vitest'
import { wipeDatabase } from '../../../database/objectLayer/wipe'
import { openTestDatabase } from '../../../database/testDatabase'
import { setCachedIsOffline } from '../../offline/offlineFlag'
import { secureStorage } from '../../session/credentials'
import { isPostLoginSyncPending, markPostLoginSyncPending } from '../../session/syncGate'
import { clerk } from '../../testDevice'
import { provideSyncEngine, type SyncEngine, useSyncStore } from './syncStore'

vi.mock('../../../platform/deviceSecrets', () => import('../../testDevice'))
/**
 * Created by `vi.hoisted` because `vi.mock` is moved above ordinary declarations, and its factory
 * needs this function. `false` means that the device is online.
 */
const isServerSilent = vi.hoisted(() => vi.fn(async () => false))
vi.mock('../../network/reachability', () => ({ fetchIsDeviceOffline: isServerSilent }))

let database: Database
const synchronize = vi.fn<SyncEngine['synchronize']>()
const { requestSync, reinitializeSync } = useSyncStore.getState()
/**
 * The time is stored before `onPulled`, as the store reads it again after the run and would
 * otherwise set `hasEverSynced` back to false.
 */
const pull: SyncEngine['synchronize'] = async ({ onPulled }) => {
  await setLastPulledAt(database, 1_700_000_000_000)
  onPulled()
}
const hasEverSynced = () => useSyncStore.getState().hasEverSynced

beforeEach(async () => {
  database = await openTestDatabase()
  synchronize.mockReset().mockImplementation(pull)
  provideSyncEngine({ database, synchronize })
  setCachedIsOffline(false)
  await secureStorage.setAuthCredentials('token-of-li', clerk)
  reinitializeSync()
  markPostLoginSyncPending()
})

it('asks the server for nothing while nobody is signed in or the device is offline', async () => {
  setCachedIsOffline(true)
  // Both the cached flag and this fresh answer must say offline before a run is refused. The
  // second request fails earlier, at the missing token.
  isServerSilent.mockResolvedValueOnce(true)
  await expect(requestSync('manual')).rejects.toThrow('设备离线')
  await secureStorage.clearAll()
  await expect(requestSync('manual')).rejects.toThrow('未登录，请先登录')
  expect(synchronize).not.toHaveBeenCalled()
  expect(useSyncStore.getState().lastError).toBe('未登录，请先登录')
})

it('a network that has just come back counts, before the next test of it', async () => {
  setCachedIsOffline(true)
  await requestSync('post_write')
  expect(synchronize).toHaveBeenCalledWith(expect.objectContaining({ sessionToken: 'token-of-li' }))
})

// Three runs: one fails before anything is pulled, one outlives its session, so its `onPulled`
// changes nothing, and one pulls but fails to push. Only the last opens the application.
it('the application opens once the records are here, also when the server refuses what was written', async () => {
  synchronize.mockRejectedValueOnce(new Error('Server pull failed: x'))
  await expect(requestSync('post_login')).rejects.toThrow('pull failed')
  synchronize.mockImplementationOnce(async (run) => {
    reinitializeSync()
    run.onPulled()
  })
  await requestSync('post_login')
  expect([isPostLoginSyncPending(), hasEverSynced()]).toEqual([true, false])
  synchronize.mockImplementationOnce(async (run) => {
    await pull(run)
    throw new Error('Server push failed: x')
  })
  await expect(requestSync('post_login')).rejects.toThrow('push failed')
  expect([isPostLoginSyncPending(), hasEverSynced()]).toEqual([false, true])
})

it('tells how much a first download has brought, while it goes on', async () => {
  const seen: number[] = []
  const unsubscribe = useSyncStore.subscribe(({ downloadedRows }) => seen.push(downloadedRows))
  synchronize.mockImplementationOnce(async ({ onRowsStored }) => onRowsStored(2000))
  await requestSync('post_login')
  unsubscribe()
  expect(seen).toContain(2000)
  // The count returns to 0 when the run ends, so no progress is left standing.
  expect(seen.at(-1)).toBe(0)
})

it('knows after a restart that the device has records, and forgets it with them', async () => {
  await requestSync('post_login')
  // Providing the engine again stands for the restart: the flag drops to false at once, and the
  // stored time is read only afterwards, hence the wait.
  provideSyncEngine({ database, synchronize })
  expect(hasEverSynced()).toBe(false)
  await vi.waitFor(() => expect(hasEverSynced()).toBe(true))
  await wipeDatabase(database)
  expect(hasEverSynced()).toBe(false)
})
