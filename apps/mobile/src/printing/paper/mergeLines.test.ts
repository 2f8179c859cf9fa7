import { expect, it } from 'vitest'
import { mergeSalesOrderItemsBySpec } from './mergeLines'

const line = (colorSize: string, quantity: number, packRatio: number | null = null) => ({
  code: 'A1',
  colorSize,
  quantity,
  unitPrice: 0.1,
  amount: quantity / 10,
  isPackPrice: packRatio !== null,
  packRatio,
  isRepurchase: false,
})

it.each([
  [[line('红 M', 3), line('红 L', 2)], '红 M/3, 红 L/2', 5],
  [[line('红 M', 6, 6), line('红 L', 6, 6)], '红 M/1, 红 L/1', 12],
  [[line('红 M', 4, 6), line('红 L', 2, 6)], '红 M/4个, 红 L/2个', 6],
  [[line('红 M', 4, 6), line('红 L', 3, 6)], '红 M/4, 红 L/3', 7],
  [[line('', 1), line('', 2)], undefined, 3],
])('%j reads %s', (lines, colorSize, quantity) => {
  expect(mergeSalesOrderItemsBySpec(lines)).toEqual([
    { ...lines[0], colorSize, quantity, amount: quantity / 10 },
  ])
})

it('keeps apart what has another price', () => {
  const lines = [line('红 M', 1), { ...line('红 L', 1), unitPrice: 9 }]
  expect(mergeSalesOrderItemsBySpec(lines)).toEqual(lines)
})
