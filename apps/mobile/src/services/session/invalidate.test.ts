/*
 * Ends one session from several sides at once and checks that the shared state moves a single
 * step: the generation, the requests in flight, the stored token and the event handlers.
 */
import { expect, it, vi } from 'vitest'
import { clerk } from '../testDevice'
import { authEvents } from './authEvents'
import { createAuthAbortController, releaseAuthAbortController } from './authRequests'
import { secureStorage } from './credentials'
import { getAuthSessionGeneration, isAuthSessionGenerationCurrent } from './generation'
import { invalidateAuthSession } from './invalidate'

vi.mock('../../platform/deviceSecrets', () => import('../testDevice'))

it('ends a session once, however many say so, and cancels the sign-ins in flight', async () => {
  await secureStorage.setAuthCredentials('token', clerk)
  const seen = getAuthSessionGeneration()
  const running = createAuthAbortController()
  const done = createAuthAbortController()
  releaseAuthAbortController(done)
  // Calls back into the invalidation that is still emitting; the flag set there makes this inner
  // call return at once.
  const signOut = vi.fn(() => void invalidateAuthSession('forced_logout'))
  const broken = () => {
    throw new Error('a broken listener')
  }
  // `broken` is registered first, so `signOut` is reached only if a throwing handler does not stop
  // the rest.
  const unsubscribes = [broken, signOut].map((handler) => authEvents.on('sessionExpired', handler))

  const emitEvent = 'sessionExpired'
  // The first call sets its flag before it awaits anything, so the second returns without
  // counting: `seen + 1`, not `seen + 2`.
  await Promise.all([
    invalidateAuthSession('http_401_expired', { emitEvent }),
    invalidateAuthSession('http_401_expired', { emitEvent }),
  ])
  expect(signOut).toHaveBeenCalledTimes(1)
  expect(getAuthSessionGeneration()).toBe(seen + 1)
  expect(isAuthSessionGenerationCurrent(seen)).toBe(false)
  expect(running.signal).toMatchObject({ aborted: true, reason: 'http_401_expired' })
  expect(done.signal.aborted).toBe(false)
  expect(await secureStorage.getToken()).toBeUndefined()

  // The flag is free again, so a later call counts anew.
  await invalidateAuthSession()
  expect(getAuthSessionGeneration()).toBe(seen + 2)
  for (const unsubscribe of unsubscribes)
    expect([unsubscribe(), unsubscribe()]).toEqual([true, false])
})
