import { isMatrixSkuState, type SkuState } from '@corvane/shared/catalog'
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { expect, it } from 'vitest'
import { ALL_CART_SCENES } from '../../scenes'
import { lineOf } from '../../testLines'
import {
  describeIncompleteLines,
  describePendingRefinement,
  getPendingRefinementIssues,
} from './pendingRefinement'

const skuState = matrixOf({ '红/S': 1, '红/M': 1, '蓝/S': 0, '蓝/M': 0 })
const { scene: _cart, ...shirt } = lineOf({ specMode: 'multi', skuState, quantity: 2 })

function lockBlue(state: SkuState): SkuState {
  if (!isMatrixSkuState(state)) return state
  return { ...state, catalog: { ...state.catalog, lockedColorIds: ['蓝'] } }
}

it('finds colours without a piece on recognised lines, not in carts', () => {
  const [issue, ...others] = getPendingRefinementIssues([shirt])
  expect([issue?.pendingEntries.map(({ name }) => name), others]).toEqual([['蓝'], []])
  expect(getPendingRefinementIssues([{ ...shirt, skuState: lockBlue(skuState) }])).toEqual([])
  const inCarts = ALL_CART_SCENES.map((scene) => ({ ...shirt, scene }))
  expect(getPendingRefinementIssues(inCarts)).toEqual([])
  expect(describePendingRefinement([{ ...shirt, productCode: '' }])).toEqual({
    title: '颜色尺码未完成',
    message:
      '以下商品新增了颜色或尺码，但尚未填写数量：\n\n• [商品]\n\n请在细化面板填写数量，或删除该规格后再提交。',
  })
})

it('names the lines that can’t be submitted, in the words of the shop', () => {
  const empty = { specMode: 'multi', skuState: matrixOf({ '红/S': 0 }), quantity: 0 } as const
  const lines = [
    lineOf(),
    lineOf({ ...empty, productCode: 'K2' }),
    lineOf({ ...empty, productCode: '' }),
  ]
  expect(describeIncompleteLines(lines, { color: '花色', size: '码数' })).toEqual({
    title: '花色码数未完成',
    message:
      '以下商品的花色码数数量尚未完成或状态异常：\n\n• [K2]\n• （无款号）\n\n请在细化面板完成填写，或移除后重新添加。',
  })
  expect(describeIncompleteLines([lineOf()])).toBeUndefined()
})
