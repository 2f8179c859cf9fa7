/*
 * Matches returned goods to the lines of small sales and compares the pieces left on each line, in
 * the order sold.
 */
import { expect, it } from 'vitest'
import { type GoodsLine, matchReturns } from './goodsOfSale'

/**
 * The name reads SKU/product code/colour, and parts left off stay undefined. '/T100' therefore has
 * an empty SKU and can't fall back to the lines of one.
 */
const line = (name: string, unitPrice: number, quantity = 1): GoodsLine => {
  const [skuBusinessId = '', productCode, colorName] = name.split('/')
  return { skuBusinessId, productCode, colorName, quantity, unitPrice }
}
const tags = [line('stock/T100', 100), line('stock/T30', 30)]
const plain = [line('vest/K2/红', 50), line('vest/K2/蓝', 30)]

// At the mean price, 65 is 35 away from both 100 and 30. The tie goes to the first line, which
// takes one piece; having none left, it gives way to the second.
it.each<[string, readonly GoodsLine[], readonly GoodsLine[], readonly number[]]>([
  ['goods sold by their tags are told apart by these', tags, [line('stock/T100', 100)], [0, 1]],
  ['also at a price of its own', tags, [line('stock/T100', 30)], [0, 1]],
  ['what came back twice takes nothing of others', tags, [line('stock/T30', 30, 2)], [1, -1]],
  ['a plain product has colours on its lines only', plain, [line('vest/K2/蓝', 30)], [1, 0]],
  ['returns without names go by the price', plain, [line('vest/K2/均色', 30)], [1, 0]],
  [
    'and take what those with names leave',
    tags,
    [line('stock/库存', 30), line('stock/T30', 30)],
    [0, 0],
  ],
  ['several may come at a mean price', tags, [line('stock/库存', 65, 2)], [0, 0]],
  [
    'a product may be renamed before it comes back',
    [line('red/A1/红', 9)],
    [line('red/A2/大红', 9)],
    [0],
  ],
  [
    'of the same goods at two prices each is itself',
    [line('red/A1/红', 9, 2), line('red/A1/红', 5, 3)],
    [line('red/A1/红', 5, 2)],
    [2, 1],
  ],
  [
    'and a line that is used up gives way to the next',
    [line('red/A1/红', 9, 2), line('red/A1/红', 9, 3)],
    [line('red/A1/红', 9, 4)],
    [0, 1],
  ],
  ['other goods take nothing', tags, [line('red/A1/红', 100), line('/T100', 100)], [1, 1]],
])('%s', (_rule, sold, returned, left) => {
  // A negative number means more came back than was sold: two pieces of T30 against one leave -1,
  // and T100 keeps its 1.
  expect(matchReturns(sold, returned).map((own) => own.left)).toEqual(left)
})
