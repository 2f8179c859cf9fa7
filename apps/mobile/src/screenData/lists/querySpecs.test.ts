/*
 * Checks the query builders as plain functions: filters go in, and the description that comes out
 * is compared without a database. The cases cover the ends of a chosen day, equal text for equal
 * filters, the filters that give no query at all, the lists that can be narrowed by product, and
 * the shop conditions of a transfer.
 */
import { expect, it } from 'vitest'
import { buildInclusiveLocalDayRange } from './localDays'
import {
  buildBaseOrderListQuery,
  buildExpenseListQuery,
  buildInventoryCheckListQuery,
  buildInventoryTransferListQuery,
  buildReceiptListQuery,
  buildSalesExchangeListQuery,
  visibleSalesCreator,
} from './querySpecs'

it('takes whole local days, and leaves the chosen dates as they are', () => {
  const noon = new Date(2024, 2, 5, 12)
  const range = buildInclusiveLocalDayRange(noon, noon)
  // The end is reckoned back from the next midnight, since a day on which the clocks change
  // doesn't last 24 hours.
  expect(range).toEqual({
    startMs: new Date(2024, 2, 5).getTime(),
    endMs: new Date(2024, 2, 6).getTime() - 1,
  })
  expect(noon).toEqual(new Date(2024, 2, 5, 12))
  expect(buildInclusiveLocalDayRange(undefined, noon)).toEqual({ endMs: range.endMs })
})

it('gives the same text for the same filters, whatever the time of the chosen day', () => {
  const textOf = (hour: number, rest: object) =>
    JSON.stringify(
      buildBaseOrderListQuery('sales_orders', {
        tenantId: 't',
        startDate: new Date(2024, 2, 5, hour),
        ...rest,
      }),
    )
  const unset = { searchQuery: '  ', hideVoided: false, status: '', shopId: undefined }
  // JSON.stringify leaves out undefined properties, so blanks, false and an empty status have to
  // become undefined for the texts to match.
  expect(textOf(9, unset)).toBe(textOf(17, {}))
  expect(textOf(9, { searchQuery: ' 王 ' })).toBe(textOf(9, { searchQuery: '王' }))
})

it('asks for nothing without a tenant, nor for the own sales of nobody', () => {
  expect(buildExpenseListQuery('', {})).toBeUndefined()
  expect(buildInventoryTransferListQuery({ tenantId: '' })).toBeUndefined()
  const salesOf = (permissions: readonly string[], userId: string) => {
    const createdBy = visibleSalesCreator(permissions, userId)
    return buildBaseOrderListQuery('sales_orders', { tenantId: 't', createdBy })
  }
  // If the empty id were dropped like other empty filters, this would list everybody's sales.
  expect(salesOf(['sales.view'], '')).toBeUndefined()
  expect(salesOf(['sales.view'], 'li')?.equals).toEqual([{ column: 'created_by', value: 'li' }])
  expect(salesOf(['*'], 'li')?.equals).toEqual([])
})

it('finds by product only those documents whose list has that filter', () => {
  const filters = { productBusinessId: 'coat', searchQuery: 'K1' }
  expect(buildReceiptListQuery('t', filters)?.productFilter).toBeUndefined()
  const checks = buildInventoryCheckListQuery('t', filters)
  // The detail tables of a check serve its keyword only; the product given here is ignored.
  expect(checks?.productFilter).toBeUndefined()
  expect(checks?.keyword?.detailTables).toHaveLength(1)
  const detailTables = buildSalesExchangeListQuery('t', filters)?.productFilter?.detailTables
  expect(detailTables?.map(({ table }) => table)).toEqual([
    'sales_exchange_return_details',
    'sales_exchange_out_details',
  ])
})

// Each case holds the filters, then the expected `equals`, then the expected `orEquals`. The last
// one sets only a source for incoming transfers, which go by their target, so no condition
// remains.
it.each([
  [{}, [], []],
  [{ fromShopId: 'a', toShopId: 'a' }, [], ['source_shop_id=a', 'target_shop_id=a']],
  [{ fromShopId: 'a', toShopId: 'b' }, ['source_shop_id=a', 'target_shop_id=b'], []],
  [{ direction: 'in', fromShopId: 'a', toShopId: 'b' }, ['target_shop_id=b'], []],
  [{ direction: 'out', fromShopId: 'a', toShopId: 'b' }, ['source_shop_id=a'], []],
  [{ direction: 'in', fromShopId: 'a' }, [], []],
] as const)('lists transfers of the route %j', (filters, equals, orEquals) => {
  const query = buildInventoryTransferListQuery({ tenantId: 't', ...filters })
  // Relies on each condition being written with its column before its value.
  const textsOf = (conditions: typeof query extends undefined ? never : readonly object[] = []) =>
    conditions.map((condition) => Object.values(condition).join('='))
  expect(textsOf(query?.equals)).toEqual(equals)
  expect(textsOf(query?.orEquals)).toEqual(orEquals)
})
