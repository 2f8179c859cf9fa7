/*
 * Drives the reducer as a plain function, with chains of actions from a fresh state, and checks
 * both the values and whether the very same state comes back.
 */
import { expect, it } from 'vitest'
import { type AttributePickerAction, initialPickerState, pickerReducer } from './pickerReducer'

type Action = AttributePickerAction<{ readonly id: string }>

/**
 * Every run begins with "a" chosen, so run() without actions is the starting state to compare
 * with.
 */
const run = (...actions: readonly Action[]) =>
  actions.reduce(pickerReducer<{ readonly id: string }>, initialPickerState(['a']))

it('chooses and lets go again, and what is made up is chosen at once', () => {
  const created: Action = { type: 'createSucceeded', item: { id: 'new' } }
  const typed: Action = { type: 'setQuery', text: 'xl', isSize: true }
  expect(run(typed).searchQuery).toBe('XL')
  // Succeeding twice with the same item has to leave it chosen and listed once.
  const made = run(typed, { type: 'createStarted' }, created, created)
  expect(made).toEqual({
    selectedIds: new Set(['a', 'new']),
    createdItems: [{ id: 'new' }],
    searchQuery: '',
    isSubmitting: false,
  })
  expect(pickerReducer(made, { type: 'removeCreated', id: 'new' })).toEqual(run())
  expect(run({ type: 'toggle', id: 'a' }, { type: 'toggle', id: 'a' })).toEqual(run())
})

it('forgets what was deleted elsewhere, and changes nothing without a reason', () => {
  const state = run()
  const prune = (...ids: string[]) =>
    pickerReducer(state, { type: 'pruneToValidIds', validIds: new Set(ids) })
  expect(prune('b').selectedIds.size).toBe(0)
  // Compares by identity: React can skip rendering when a reducer returns the state it was given.
  expect(prune('a', 'b')).toBe(state)
  expect(pickerReducer(state, { type: 'setQuery', text: '', isSize: false })).toBe(state)
})
