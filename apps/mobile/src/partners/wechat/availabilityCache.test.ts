/*
 * Checks the cache with probes that are answered by hand, so each test decides which answer comes
 * first. The tests cover sharing one probe, keeping tenants apart, forgetting failures and
 * ignoring late answers.
 */
import { expect, it, vi } from 'vitest'
import { createAvailabilityCache } from './availabilityCache'

const YES = { available: true, reason: 'ready' }

interface Answer {
  readonly resolve: (availability: typeof YES) => void
  readonly reject: (error: Error) => void
}

/**
 * Each probe adds its resolve and reject to answers, in the order of the calls. signInTo changes
 * what the cache reads as the current tenant.
 */
function openCache() {
  const answers: Answer[] = []
  let tenantId = 'a'
  const ask = vi.fn(
    () => new Promise<typeof YES>((resolve, reject) => void answers.push({ resolve, reject })),
  )
  const cache = createAvailabilityCache(ask, () => tenantId)
  const signInTo = (other: string) => {
    tenantId = other
  }
  return { answers, ask, cache, signInTo }
}

it('asks once for all who want to know, and anew for another business', async () => {
  const { answers, ask, cache, signInTo } = openCache()
  // Both loads start before any answer, so the second has to join the first one's probe.
  const both = Promise.all([cache.load(), cache.load()])
  answers[0]?.resolve(YES)
  expect(await both).toEqual([YES, YES])
  expect(await cache.load()).toBe(YES)
  expect(ask).toHaveBeenCalledTimes(1)
  signInTo('b')
  // The answer for tenant a is still kept, but must not show for b.
  expect(cache.peek()).toBeUndefined()
  void cache.load()
  expect(ask).toHaveBeenCalledTimes(2)
})

it('remembers neither a failure nor what an older probe says', async () => {
  const { answers, cache } = openCache()
  const failed = cache.load()
  answers[0]?.reject(new Error('offline'))
  expect(await failed).toMatchObject({ available: false })
  expect(cache.peek()).toBeUndefined()

  // The failure above was answers[0], so these are 1 and 2. The forced load starts a probe of its
  // own instead of joining the older one, and its answer must survive the older one coming last.
  const [older, newer] = [cache.load(), cache.load(true)]
  answers[2]?.resolve(YES)
  await newer
  answers[1]?.resolve({ available: false, reason: 'old' })
  await older
  expect(cache.peek()).toBe(YES)
})
