/*
 * Feeds prepared rows straight to the post-commit hooks and watches, on a fake clock, what they
 * set off. The first test follows the delayed request for synchronisation, the second the
 * rebuilding of projections. Hooks stay registered beyond a commit, so each test unregisters its
 * own.
 */
import type { Database, Model } from '@nozbe/watermelondb'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { runPostCommitHooks } from '../database/postCommitHooks'
import { openTestDatabase } from '../database/testDatabase'
import {
  registerInventoryProjectionWriteHook,
  registerPartnerAccountProjectionWriteHook,
  registerPostWriteSyncHook,
} from './postCommit'

let database: Database
beforeEach(async () => {
  database = await openTestDatabase()
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

/**
 * The row is prepared but not stored; the hooks look at its table and `_status`.
 */
const rowOf = (table: string, status = 'created'): Model =>
  database.get(table).prepareCreateFromDirtyRaw({ id: table, _status: status })
const commit = (...rows: readonly Model[]) => runPostCommitHooks(database, rows, console)

it('sends what was written once nothing more has followed for two seconds', async () => {
  // The request fails on purpose: a rejection that the hook let through would fail the run.
  const requestSync = vi.fn().mockRejectedValue(new Error('设备离线'))
  const unregister = registerPostWriteSyncHook(requestSync)
  await commit(rowOf('sales_orders'))
  vi.advanceTimersByTime(1500)
  await commit(rowOf('sales_drafts'))
  // 3000 ms after the first write, but only 1500 after the second, which started the wait again.
  vi.advanceTimersByTime(1500)
  // Neither a copy of the server's rows nor what stays on the device counts.
  await commit(rowOf('customers', 'synced'), rowOf('drafts'), rowOf('sku_inventory_balances'))
  expect(requestSync).not.toHaveBeenCalled()
  // 1500 + 500 makes the full 2000 ms since the draft.
  vi.advanceTimersByTime(500)
  expect(requestSync.mock.calls).toEqual([['post_write']])

  await commit(rowOf('sales_orders'))
  // Unregistering also drops the request that is already waiting.
  unregister()
  vi.advanceTimersByTime(5000)
  expect(requestSync).toHaveBeenCalledOnce()
})

it('brings up to date once what a batch has changed', async () => {
  const [stock, balances] = [vi.fn(), vi.fn()]
  const hooks = [
    registerInventoryProjectionWriteHook(() => ({ rebuildPendingTenants: stock })),
    registerPartnerAccountProjectionWriteHook(() => ({ rebuildPendingTenants: balances })),
  ]
  await commit(rowOf('stock_movements'), rowOf('stock_movements'), rowOf('sales_orders'))
  for (const unregister of hooks) unregister()
  expect(stock).toHaveBeenCalledOnce()
  expect(balances).not.toHaveBeenCalled()
})
