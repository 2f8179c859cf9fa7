import { expect, it, vi } from 'vitest'
import { lineOf } from '../../../cart/testLines'
import { showAlert } from '../../../platform/alert'
import { confirmAmount, confirmShortages } from './linesToWrite'

vi.mock('../../../platform/alert', () => ({ showAlert: vi.fn(async () => null) }))

it('asks before more leaves than there is, also when one of them is a gift on a line of its own', async () => {
  const skus = [{ businessId: 'scarf/one', colorId: null, sizeId: null }]
  const stock = new Map([['product', { skus, inventoryMap: new Map([['scarf/one', 3]]) }]])
  const sold = lineOf({ skuBusinessId: 'scarf/one', quantity: 3, unitPrice: 50 })
  expect(await confirmShortages([sold], stock, true)).toBe(true)
  const gift = lineOf({ ...sold, id: 'gift', quantity: 1, unitPrice: 0 })
  expect(await confirmShortages([sold, gift], stock, true)).toBe(false)
  expect(vi.mocked(showAlert).mock.lastCall?.[0].message).toBe('K1 库存3')
})

it('asks before an amount is written that only a scanner would type', async () => {
  expect(await confirmAmount(88_888)).toBe(true)
  expect(await confirmAmount(6_901_234_567_892)).toBe(false)
})
