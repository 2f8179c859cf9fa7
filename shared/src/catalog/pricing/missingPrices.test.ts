import { expect, it } from 'vitest'
import { matrixOf } from '../matrix/testMatrix'
import {
  findMatrixAllocationsMissingPositiveUnitPrice,
  formatMatrixAllocationsMissingPriceLabel,
} from './missingPrices'

it('names the filled cells without a price, and gifts unless they are allowed', () => {
  const skuState = matrixOf({
    '黑/M': { quantity: 1, entered: 0 },
    '黑/L': { quantity: 1, entered: 5 },
    '白/M': 0,
    '均色/均码': 1,
    '白/L': 1,
  })
  const allocationPriceContext = { catalogUnitPriceByKey: { 白__L: 7 } }
  const labelOf = (allowZeroPrice: boolean) =>
    formatMatrixAllocationsMissingPriceLabel(
      findMatrixAllocationsMissingPositiveUnitPrice({
        skuState,
        allocationPriceContext,
        allowZeroPrice,
      }),
    )
  expect(labelOf(false)).toBe('黑 M、规格')
  expect(labelOf(true)).toBe('规格')
})
