/*
 * Keeps a lock around an asynchronous action and answers `busy` to whoever comes while it is held.
 * The lock lives in a store, so that it can be observed as well as asked.
 */
import { createStore } from 'zustand/vanilla'
import { createLogger } from '../../log/logger'

export type SubmitGuard = ReturnType<typeof createSubmitGuard>

export type ExclusiveResult<Value> =
  { readonly status: 'busy' } | { readonly status: 'done'; readonly value: Value }

const log = createLogger('SubmitGuard')

/** One action at a time, however fast somebody taps: it is locked before anything is waited for. */
export function createSubmitGuard(label: string) {
  // The state is a bare boolean, which zustand replaces instead of merging.
  const locked = createStore(() => false)
  const isLocked = () => locked.getState()
  const release = () => locked.setState(false)
  return {
    locked,
    isLocked,
    release,
    async runExclusiveResult<Value>(
      run: () => Promise<Value>,
      { keepLockedOnSuccess }: { readonly keepLockedOnSuccess: boolean },
    ): Promise<ExclusiveResult<Value>> {
      // Nothing is awaited between this check and the locking below, so two calls can't both pass.
      if (isLocked()) {
        log.info('Already running', { label })
        return { status: 'busy' }
      }
      locked.setState(true)
      try {
        const value = await run()
        if (!keepLockedOnSuccess) release()
        return { status: 'done', value }
      } catch (error) {
        // A failure unlocks whatever `keepLockedOnSuccess` says, so that the action can be tried
        // again.
        release()
        throw error
      }
    },
  }
}
