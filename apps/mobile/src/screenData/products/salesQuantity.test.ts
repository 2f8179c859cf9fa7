/*
 * Checks how many pieces of a product count as sold in a shop: sales less returns plus what
 * exchanges gave out, per SKU and in total. The first test runs the same data through each query
 * engine; the others cover reading without a shop, reading within a shared context, and the
 * mapping of raw rows.
 */
import { describe, expect, it } from 'vitest'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import { BusinessReadContext } from '../../queries/readContext'
import { ENGINES } from '../../queries/testEngines'
import {
  EMPTY_PRODUCT_SALES_QUANTITY,
  fetchProductSalesQuantity,
  mapProductSalesQuantityRawRows,
} from './salesQuantity'

const live = { tenant_id: 't', shop_id: 's', is_latest: true }
const header = (billNo: string, row: object = {}) => ({ ...live, bill_no: billNo, ...row })
const line = (billNo: string, sku: string, quantity: number, row: object = {}) => ({
  ...live,
  bill_no: billNo,
  product_business_id: 'coat',
  sku_business_id: sku,
  quantity,
  ...row,
})
const coat = { tenantId: 't', shopId: 's', productBusinessId: 'coat' }

describe.each(ENGINES)('counted %s', (_, engine) => {
  it('counts what is still sold, in this shop, once', async () => {
    const database = await openTestDatabase()
    // Each row that must not count has one reason: an outdated version, another product, a
    // cancelled order or another shop. The outdated header of SO-1 would count its line twice if
    // it were joined as well.
    await storeRows(database, {
      sales_orders: [
        header('SO-1', { sequence: 2 }),
        // The same order before it was settled.
        header('SO-1', { sequence: 1, is_latest: false }),
        header('SO-2', { status: 'cancelled' }),
        header('SO-3', { shop_id: 'other' }),
      ],
      sales_order_details: [
        line('SO-1', 'red', 5),
        line('SO-1', 'red', 50, { is_latest: false }),
        line('SO-1', 'blue', 100, { product_business_id: 'hat' }),
        line('SO-2', 'red', 7),
        line('SO-3', 'red', 9, { shop_id: 'other' }),
      ],
      sales_exchanges: [header('EX-1')],
      sales_exchange_return_details: [line('EX-1', 'red', 2), line('EX-1', 'green', 3)],
      sales_exchange_out_details: [line('EX-1', 'red', 1)],
    })
    const sold = await fetchProductSalesQuantity(engine(database), coat)
    // Red is 5 sold - 2 returned + 1 given out = 4. Green was only returned, so it goes below zero
    // to -3, and the total is 4 - 3 = 1.
    expect(sold).toEqual({
      total: 1,
      bySku: new Map([
        ['red', 4],
        ['green', -3],
      ]),
    })
  })
})

it('reads nothing without a shop, and joins only a read that is under way', async () => {
  const database = await openTestDatabase()
  const nowhere = await fetchProductSalesQuantity(database, { ...coat, shopId: '' })
  // Compared by identity: the shared empty result itself comes back.
  expect(nowhere).toBe(EMPTY_PRODUCT_SALES_QUANTITY)
  const context = new BusinessReadContext(database)
  // A context that is handed in must already be reading; the fetch doesn't begin a read of its own
  // on it.
  await expect(fetchProductSalesQuantity(database, coat, context)).rejects.toThrow('not reading')
  const joined = context.withConsistentRead(() =>
    fetchProductSalesQuantity(database, coat, context),
  )
  expect((await joined).total).toBe(0)
})

it('takes a quantity that is no number for none, and leaves out goods that no SKU is named for', () => {
  // The text "many" becomes 0 and its row stays, while the row without a SKU is dropped although
  // its quantity is valid.
  expect(
    mapProductSalesQuantityRawRows([
      { sku_business_id: 'red', qty: 'many' },
      { skuBusinessId: null, quantity: 3 },
    ]),
  ).toEqual([{ skuBusinessId: 'red', quantity: 0 }])
})
