/*
 * Plays starts of the application against a map that stands in for storage, and checks the two
 * counting functions at the end. A launch builds a new store over a copy of what an earlier one
 * left, so one test can follow filters from start to start. Reads stay pending until the test
 * answers them, which lets it choose whether storage or the session comes first.
 */
import { expect, it } from 'vitest'
import { bindAllUserScopedStores } from '../../services/session/userScopedStores'
import { countOrderFilters, countPartnerStatementFilters, type OrderFilters } from './activeFilters'
import { createPersistedFilterStore } from './persistedFilterStore'

const NAME = 'order-filter-v2'

/** The application starts with what an earlier launch has left. `read` lets storage answer. */
function launch(left: ReadonlyMap<string, string> = new Map()) {
  // A copy, so that what this launch writes doesn't alter the map of the launch before, which a
  // test still compares with.
  const texts = new Map(left)
  const waiting: (() => void)[] = []
  const { useStore, keepIn } = createPersistedFilterStore<OrderFilters>({
    storageName: NAME,
    version: 1,
    dateKeys: ['startDate', 'endDate'],
  })
  keepIn({
    get: (key) =>
      new Promise((resolve) => {
        // The text is looked up when the answer is given, not when it is asked for.
        waiting.push(() => resolve(texts.get(key) ?? null))
      }),
    set: async (key, text) => void texts.set(key, text),
    remove: async (key) => void texts.delete(key),
  })
  const read = async () => {
    // Emptying the list first means that no read is answered twice.
    for (const answer of waiting.splice(0)) answer()
    // Promise callbacks run before `setImmediate` fires, so the store has parsed and taken over
    // the text once this returns.
    await new Promise(setImmediate)
  }
  return { ...useStore.getState(), filters: () => useStore.getState().filters, texts, read }
}

async function launchAs(userId: string, left?: ReadonlyMap<string, string>) {
  const store = launch(left)
  bindAllUserScopedStores(userId)
  await store.read()
  return store
}

const FILTERS: OrderFilters = { startDate: new Date(2024, 2, 5), status: 'completed' }

it('keeps the filters of each list, with their dates, for the user who is still signed in', async () => {
  const before = await launchAs('li')
  before.setAllFilters('sales', FILTERS)
  before.setFilter('purchase', 'supplierId', 'a')
  before.removeFilter('sales', 'status')
  // The dates went into the text as strings, so the comparison below holds only if they are
  // revived.
  const after = await launchAs('li', before.texts)
  const { startDate } = FILTERS
  expect(after.filters()).toEqual({ sales: { startDate }, purchase: { supplierId: 'a' } })
  after.resetFilters('sales')
  expect(Object.keys(after.filters())).toEqual(['purchase'])
})

it.each([
  ['storage answers', true],
  ['the session is known', false],
])('shows nobody the filters of another, when %s first', async (_, isReadFirst) => {
  const before = await launchAs('li')
  before.setAllFilters('sales', FILTERS)
  const store = launch(before.texts)
  if (isReadFirst) await store.read()
  // One of the two is still unknown here, so the store has neither shown nor written anything.
  expect(store.filters()).toEqual({})
  expect(store.texts).toEqual(before.texts)
  bindAllUserScopedStores('wang')
  await store.read()
  expect(store.filters()).toEqual({})
  // Binding 'wang' overwrote the text with an empty set of filters under the new owner.
  expect(store.texts.get(NAME)).not.toContain('completed')
})

it('forgets all filters at sign-out, also for the same user', async () => {
  const { setAllFilters, filters, texts } = await launchAs('li')
  setAllFilters('sales', FILTERS)
  bindAllUserScopedStores(undefined)
  // A null owner removes the text. The map changes within the call itself, so its size can be
  // checked without waiting.
  expect([filters(), texts.size]).toEqual([{}, 0])
  bindAllUserScopedStores('li')
  expect(filters()).toEqual({})
})

it('starts without filters when the stored ones can’t be read', async () => {
  // Cut off in the middle, so that `JSON.parse` throws.
  const torn = '{"version":1,"ownerUserId":"li","filters":{"sales":'
  const { filters } = await launchAs('li', new Map([[NAME, torn]]))
  expect(filters()).toEqual({})
})

it('counts a range once, and only what is set', () => {
  const day = new Date()
  // The range gives 1, the empty status 0 and the customer 1.
  expect(countOrderFilters({ startDate: day, endDate: day, status: '', customerId: 'li' })).toBe(2)
  // The end date gives 1, the empty list 0 and the amount of 0 another 1.
  expect(countPartnerStatementFilters({ endDate: day, eventTypes: [], minAmount: 0 })).toBe(2)
})
