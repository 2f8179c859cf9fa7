/*
 * Checks the order of post-commit hooks, what a failing one does to the rest, and how they are
 * taken out. The list of hooks belongs to the module and not to a database, so each test has to
 * take out what it registered, or its hooks would run in the next.
 */
import type { Database, Model } from '@nozbe/watermelondb'
import { beforeAll, expect, test, vi } from 'vitest'
import { registerPostCommitHook, runPostCommitHooks } from './postCommitHooks'
import { openTestDatabase } from './testDatabase'

let shop: Database
let committed: readonly Model[]
beforeAll(async () => {
  shop = await openTestDatabase()
  committed = [shop.get('customers').prepareCreateFromDirtyRaw({ id: 'wang' })]
})

test('hooks follow each other in their order, past one that fails', async () => {
  const steps: string[] = []
  const error = vi.fn()
  const failure = new Error('no stock')
  const unregister = [
    registerPostCommitHook(async () => {
      // Gives way once, so a runner that didn't wait for the hook would note `sync 1` before
      // `stock`.
      await Promise.resolve()
      steps.push('stock')
      // The run goes over a copy of the list, so this hook isn't called in it. Its answer is kept
      // for the cleaning up below.
      unregister.push(registerPostCommitHook(() => steps.push('registered during the run')))
    }),
    registerPostCommitHook(() => Promise.reject(failure)),
    registerPostCommitHook((_database, records) => steps.push(`sync ${records.length}`)),
  ]
  await runPostCommitHooks(shop, [], { error })
  expect(steps).toEqual([])

  await runPostCommitHooks(shop, committed, { error })
  expect(steps).toEqual(['stock', 'sync 1'])
  expect(error.mock.calls).toEqual([['post-commit hook failed', failure]])
  for (const end of unregister) end()
  await runPostCommitHooks(shop, committed, { error })
  expect(steps).toHaveLength(2)
})

test('a hook registered twice is taken out once by each of its answers', async () => {
  const hook = vi.fn()
  const [first, second] = [registerPostCommitHook(hook), registerPostCommitHook(hook)]
  first()
  // Has to do nothing: the hook is still in the list once, and a second removal would take out the
  // other registration.
  first()
  await runPostCommitHooks(shop, committed, console)
  expect(hook).toHaveBeenCalledTimes(1)
  second()
})
