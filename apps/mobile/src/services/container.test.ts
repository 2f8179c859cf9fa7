/*
 * Walks one key through the container's life: unregistered, registered, resolved, reset and
 * registered again. Identity of the resolved objects shows when a new one was made.
 */
import { expect, it } from 'vitest'
import { mobileContainer } from './container'

it('all share one instance of a service, until it is reset or registered anew', () => {
  const key = 'INVENTORY_PROJECTION_SERVICE'
  // Returns a fresh object on each call, so `toBe` can tell instances apart.
  const make = () => ({
    ensureProjectionReadyForTenant: async () => {},
    rebuildPendingTenants: async () => {},
  })
  expect(mobileContainer.has(key)).toBe(false)
  expect(() => mobileContainer.resolve(key)).toThrow(key)

  mobileContainer.register(key, make)
  const first = mobileContainer.resolve(key)
  expect(mobileContainer.resolve(key)).toBe(first)

  // A reset drops the instance but keeps the maker, so the key can still be resolved.
  mobileContainer.resetInstance(key)
  expect(mobileContainer.has(key)).toBe(true)
  const second = mobileContainer.resolve(key)
  expect(second).not.toBe(first)

  mobileContainer.register(key, make)
  expect(mobileContainer.resolve(key)).not.toBe(second)
})
