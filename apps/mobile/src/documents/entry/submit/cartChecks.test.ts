/*
 * Checks the rules a cart must meet before it is submitted, and the prices its lines leave with.
 * The first tests build lines in memory and call the checks directly. The last one opens a test
 * shop and passes prepared lines on to the sales order service, to show that a missing price is
 * refused there while a price of 0 is stored.
 */
import { isMatrixSkuState, mapCells, type SkuAllocation } from '@corvane/shared/catalog'
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import type { Database } from '@nozbe/watermelondb'
import { beforeAll, expect, it } from 'vitest'
import { createEventStore } from '../../../bookkeeping/eventStore'
import { createSalesOrderService } from '../../../bookkeeping/services/salesOrder'
import { CUSTOMER, openTestShop, SHOP, shirtsOf } from '../../../bookkeeping/testShop'
import type { CartItem } from '../../../cart/line'
import type { CartScene } from '../../../cart/scenes'
import { lineOf } from '../../../cart/testLines'
import { recordsOf } from '../../../database/models'
import {
  collectZeroQuantityCartIssues,
  prepareCartItemsForSubmit,
  validateCartSubmitInvariants,
} from './cartChecks'

const shirt = (cells: Parameters<typeof matrixOf>[0], fields: Partial<CartItem> = {}) =>
  lineOf({ specMode: 'multi', skuState: matrixOf(cells), ...fields })

/** A shirt whose cells are damaged. */
const damaged = (cell: Partial<SkuAllocation>, fields: Partial<CartItem> = {}) => {
  // Two cells of 1 make the quantity of 2, so the line is sound until the cell fields are changed.
  // The change is applied to both cells: giving them the same colour, size M and key makes the
  // second a duplicate of the first.
  const line = shirt({ '红/M': 1, '蓝/M': 1 }, { quantity: 2, ...fields })
  const { skuState } = line
  if (!isMatrixSkuState(skuState)) return expect.fail('no cells')
  return { ...line, skuState: mapCells(skuState, (each) => ({ ...each, ...cell })) }
}

// The last column is a part of the expected message, and undefined means that the line passes. A
// fraction such as 1.5 is allowed on a plain line but not in a cell, where pieces must be whole.
it.each<[string, CartItem, string | undefined]>([
  ['a part of a piece on a plain line', lineOf({ quantity: 1.5 }), undefined],
  ['a negative quantity', lineOf({ quantity: -1 }), '数量无效'],
  ['no number', lineOf({ quantity: Number.NaN }), '数量无效'],
  ['a split line without cells', lineOf({ specMode: 'multi' }), '规格状态异常'],
  ['a cell that is there twice', damaged({ colorId: 'a', key: 'a__M' }), '重复规格格'],
  ['a cell under another key', damaged({ key: 'x' }), '规格标识异常'],
  ['a part of a piece in a cell', damaged({ quantity: 1.5 }), '规格数量无效'],
  ['cells that are not the whole', shirt({ '红/M': 2 }, { quantity: 5 }), '总数量与规格数量不一致'],
  ['a sound line', shirt({ '红/M': 2 }, { quantity: 2 }), undefined],
])('judges %s', (_, line, message) => {
  const result = validateCartSubmitInvariants([line])
  if (message === undefined) expect(result).toEqual({ ok: true })
  else expect(result).toMatchObject({ ok: false, message: expect.stringContaining(message) })
})

it('refuses a product on two lines, unless both are sold by their hang tags alone', () => {
  // The second line also has a bad quantity. The expected code shows that a repeated product is
  // reported before the line's own faults.
  const lines = [lineOf({ id: 'a' }), lineOf({ id: 'b', quantity: -1 })]
  expect(validateCartSubmitInvariants(lines)).toMatchObject({
    code: 'duplicate_product',
    itemId: 'b',
  })
  const tags = lines.map((line) => ({
    ...line,
    quantity: 1,
    customFields: { inventorySale: true },
  }))
  expect(validateCartSubmitInvariants(tags)).toEqual({ ok: true })
})

it('names the rows that have no quantity yet; counted goods may be none', () => {
  // Rows 2 and 3 have no quantity. Row 4 has 5 against cells of 0, and row 5 is split without
  // cells: both are damaged rather than empty, so validateCartSubmitInvariants has to report them.
  const lines = [
    lineOf({ quantity: 1 }),
    lineOf({ quantity: 0 }),
    shirt({}, { quantity: 0 }),
    shirt({ '红/M': 0 }, { quantity: 5 }),
    lineOf({ quantity: 0, specMode: 'multi' }),
  ]
  const rowsIn = (scene: CartScene) =>
    collectZeroQuantityCartIssues(lines, scene).map(({ rowNumber }) => rowNumber)
  expect(rowsIn('salesExchangeOut')).toEqual([2, 3])
  expect(rowsIn('inventoryCheck')).toEqual([])
  expect(prepareCartItemsForSubmit(lines, 'sales')).toMatchObject({ ok: false })
})

/**
 * The price a single line has after preparation. The scene is set on the line and passed to the
 * call, so the two agree.
 */
const priceOf = (line: Partial<CartItem>, scene: CartScene = 'sales') => {
  const prepared = prepareCartItemsForSubmit([lineOf({ scene, ...line })], scene)
  return prepared.ok ? prepared.items[0]?.unitPrice : expect.fail('not prepared')
}

it('gives an unpriced line what the catalogue asks, and never 0', () => {
  expect(priceOf({ retailPrice: 99 })).toBe(99)
  expect(priceOf({ costPrice: 20 }, 'purchaseReturn')).toBe(20)
  // A catalogue price of 0 counts as no price, whereas the 0 entered by hand below is kept. A cost
  // price doesn't stand in for a missing retail price in a sale.
  expect(priceOf({ retailPrice: 0 })).toBeUndefined()
  expect(priceOf({ costPrice: 20 })).toBeUndefined()
  expect(priceOf({ retailPrice: 99, linePricing: { entered: 0 } })).toBe(0)
  expect(priceOf({ retailPrice: 99 }, 'inventoryTransfer')).toBeUndefined()
})

let database: Database
beforeAll(async () => {
  database = await openTestShop()
})

it('leaves a line without any price to be refused, and stores a gift at 0', async () => {
  const sell = (billNo: string, line: CartItem) => {
    const prepared = prepareCartItemsForSubmit([line], 'sales')
    const items = prepared.ok ? prepared.items : expect.fail('not prepared')
    const sales = createSalesOrderService(createEventStore(database))
    return sales.create({ ...SHOP, billNo, customerId: CUSTOMER.id, items })
  }
  // Without unitPrice the line has no price at all, which differs from a price of 0.
  const { unitPrice: _, ...shirts } = shirtsOf('sales', { '红/M': 2 }, 0)
  await expect(sell('SO-1', shirts)).rejects.toThrow('请填写单价')
  // The refusal must leave no order behind. This count has to come before SO-2, which writes one
  // to the same database.
  expect(await recordsOf(database, 'sales_orders').query().fetchCount()).toBe(0)

  const { skuState } = shirts
  if (!isMatrixSkuState(skuState)) return expect.fail('no cells')
  // A 0 entered in each cell is a price somebody gave, so the line is accepted as a gift.
  await sell('SO-2', {
    ...shirts,
    skuState: mapCells(skuState, (cell) => ({ ...cell, entered: 0 })),
  })
  const [line] = await recordsOf(database, 'sales_order_details').query().fetch()
  expect(line).toMatchObject({ quantity: 2, unitPrice: 0 })
})
