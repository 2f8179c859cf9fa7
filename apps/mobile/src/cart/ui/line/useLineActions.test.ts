/*
 * Checks which colour the refinement hook selects when a line is first shown, using a line that is
 * in no cart.
 */
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { expect, test } from 'vitest'
import { openTestScreen } from '../../../platform/testScreen'
import { lineOf } from '../../testLines'
import { useSkuRefinementActions } from './useLineActions'

// In the first case 黑 sums to 0 + 2 = 2 and comes before 白 with 1, so order decides, not the first
// cell.
test.each([
  ['one that has goods', { '红/S': 0, '黑/S': 0, '黑/M': 2, '白/S': 1 }, '黑'],
  ['the first one, where there are none', { '红/S': 0, '黑/S': 0 }, '红'],
])('a line opens on %s', async (_, cells, name) => {
  const data = lineOf({ scene: 'sales', specMode: 'multi', skuState: matrixOf(cells) })
  const id =
    data.skuState?.mode === 'matrix' &&
    data.skuState.catalog.colors.find((color) => color.name === name)?.id
  const config = { defaultExpanded: true }
  const screen = openTestScreen(() =>
    useSkuRefinementActions({ scene: undefined, itemId: undefined, data, config }),
  )
  expect((await screen.until(() => true)).selectedColorId).toBe(id)
})
