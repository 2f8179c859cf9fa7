/*
 * Gives createBatches a store that notes what it was called with, and checks both the answers and
 * the grouping. Room is counted in letters: ill and c fill the 4 exactly and go together, then
 * singly once that batch fails.
 */
import { expect, it } from 'vitest'
import { createBatches } from './batches'

it('what waits goes together as far as there is room, and a failure takes nobody along', async () => {
  const stored: string[] = []
  const batches = createBatches<string, string>({
    sizeOf: ({ length }) => length,
    room: 4,
    store: async (_, pushes) => {
      stored.push(pushes.join('+'))
      if (pushes.includes('ill')) throw new Error('ill')
      return pushes.map((push) => push.toUpperCase())
    },
  })
  const add = (push: string, tenantId = 'shop') =>
    batches.add(tenantId, push).catch((error: Error) => error.message)
  // The first push goes to the store at once and alone; the others arrive while it is under way
  // and wait.
  const answers = ['a', 'b', 'large one', 'ill', 'c'].map((push) => add(push))
  expect(await add('d', 'another')).toBe('D')
  expect(await Promise.all(answers)).toEqual(['A', 'B', 'LARGE ONE', 'ill', 'C'])
  expect(stored).toEqual(['a', 'd', 'b', 'large one', 'ill+c', 'ill', 'c'])
})
