/*
 * Checks how the stock rows of a product become a breakdown of colours and sizes, and how that
 * becomes the SKU state of a cart line. A breakdown with colours gives a matrix, an empty one
 * gives a single SKU.
 */
import { quantitiesOf } from '@corvane/shared/catalog/testMatrix'
import { expect, it } from 'vitest'
import { getProductColors } from '../queries/products/searchProduct'
import {
  buildMatrixSkuStateFromBreakdown,
  createEmptyMatrixSkuState,
  initializeSkuBreakdown,
} from './skuRows'
import { cellsOf, skusOf } from './testLines'

it('lists the real colours and sizes of a product with their stock', () => {
  const rows = [
    ...skusOf({
      '红/S': { inventory: 2 },
      '均色/均码': { inventory: 9 },
      '蓝/M': { inventory: 3 },
    }),
    { colorId: '红', colorName: '大红', sizeId: 'M', sizeName: 'M', inventory: 4 },
    { colorId: '白', colorName: null, sizeId: 'S', sizeName: 'S' },
  ]
  // The first name of a colour counts, so 红 isn't renamed by the later 大红. The 均色 row and the
  // colour without a name drop out.
  expect(getProductColors(rows).map(({ name }) => name)).toEqual(['红', '蓝'])
  const lockedIds = { colorIds: ['红'], sizeIds: [] }
  const breakdown = initializeSkuBreakdown(rows)
  const matrix = buildMatrixSkuStateFromBreakdown({ breakdown, specMode: 'multi', lockedIds })
  if (matrix.mode !== 'matrix') throw new Error('no matrix')
  // Two colours and two sizes are crossed to four cells. No row has 蓝/S, so its stock is 0.
  expect(quantitiesOf(matrix)).toEqual({ '红/S': 0, '红/M': 0, '蓝/S': 0, '蓝/M': 0 })
  expect(cellsOf(matrix, 'inventory')).toEqual({ '红/S': 2, '红/M': 4, '蓝/S': 0, '蓝/M': 3 })
  expect([matrix.policy, matrix.catalog.lockedColorIds]).toEqual(['required', ['红']])

  // The catalogue comes from the current matrix, locks included, while the policy follows the
  // given spec mode and the allocations start empty.
  const empty = createEmptyMatrixSkuState({ specMode: 'single', currentState: matrix })
  expect(empty).toMatchObject({ policy: 'optional', catalog: matrix.catalog, allocations: {} })
})

it('offers goods of one size, or of one colour, under the SKUs that they have', () => {
  const [oneSize] = initializeSkuBreakdown(skusOf({ '红/均码': { inventory: 5 } }))
  expect(oneSize).toMatchObject({ colorId: '红', sizes: [{ sizeId: '均码', inventory: 5 }] })
  const [oneColor] = initializeSkuBreakdown(skusOf({ '均色/S': { inventory: 3 } }))
  expect(oneColor).toMatchObject({ colorId: '均色', sizes: [{ sizeId: 'S', inventory: 3 }] })
  // The ids stay those of the stored SKUs, and just the names shown are replaced.
  expect([oneSize?.sizes[0]?.sizeName, oneColor?.colorName]).toEqual(['不分码', '不分色'])
})

it('keeps the SKU of goods without colours', () => {
  const currentState = { mode: 'single', skuBusinessId: 'mine' } as const
  const request = { breakdown: [], specMode: 'single', currentState } as const
  expect(buildMatrixSkuStateFromBreakdown(request)).toEqual(currentState)
  // A given id goes before the one that the line already has.
  const fallbackSkuBusinessId = 'given'
  expect(buildMatrixSkuStateFromBreakdown({ ...request, fallbackSkuBusinessId })).toEqual({
    mode: 'single',
    skuBusinessId: 'given',
  })
})
