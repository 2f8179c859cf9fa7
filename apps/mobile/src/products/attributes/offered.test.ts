/*
 * Runs the offering with and without values that only the line has, and compares the ids and their
 * order.
 */
import { expect, test } from 'vitest'
import { offeredAttributes } from './offered'

test('a line’s own colours stay to choose, though the shop’s list lacks them or has others of their name', () => {
  const ofShop = [
    { id: 'red', name: '红' },
    { id: 'stored-wine', name: '酒红' },
    { id: 'unsplit', name: '不分色' },
    { id: 'default', name: '均色' },
  ]
  const ids = (...selected: { id: string; name: string }[]) =>
    offeredAttributes(ofShop, selected).map(({ id }) => id)
  // The temporary 酒红 hides the stored one of the same name and comes last; 不分色 appears only once
  // the line has it.
  expect(ids()).toEqual(['red', 'stored-wine'])
  expect(ids({ id: 'tmp_color_1', name: '酒红' }, { id: 'unsplit', name: '不分色' })).toEqual([
    'red',
    'unsplit',
    'tmp_color_1',
  ])
})
