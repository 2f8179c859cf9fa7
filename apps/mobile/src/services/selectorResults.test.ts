/*
 * Pushes picks into the queues that the module shares between screens, and checks who gets them
 * back and in what order.
 */
import { expect, test } from 'vitest'
import { clearSelectorResults, consumeSelectorResults, pushSelectorResult } from './selectorResults'

test('a choice reaches the screen that asked for it, once, and no screen of the next session', () => {
  const chosen = { customer: { id: 'c1', name: '王府井百货' } }
  const cleared = { customer: undefined }
  pushSelectorResult('Sales', chosen)
  pushSelectorResult('Sales', cleared)
  // Reading under another route's name must leave the queue of `Sales` whole for the next line.
  expect(consumeSelectorResults('Purchase')).toEqual([])
  expect(consumeSelectorResults('Sales')).toEqual([chosen, cleared])
  expect(consumeSelectorResults('Sales')).toEqual([])

  pushSelectorResult('Sales', chosen)
  clearSelectorResults()
  expect(consumeSelectorResults('Sales')).toEqual([])
})
