import { expect, test } from 'vitest'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import { BusinessReadContext } from '../readContext'
import { createPricingService } from './repurchase'

test('a customer buys again what stands on an earlier sale in force of this shop', async () => {
  const database = await openTestDatabase()
  const live = { tenant_id: 'a', shop_id: 's', is_latest: true }
  const order = (bill_no: string, row: object = {}) => ({
    ...live,
    bill_no,
    customer_id: 'li',
    ...row,
  })
  const line = (bill_no: string, product_business_id: string, created_at = 1) => ({
    ...live,
    bill_no,
    product_business_id,
    created_at,
  })
  await storeRows(database, {
    sales_orders: [
      order('SO-1'),
      order('SO-2', { status: 'cancelled' }),
      order('SO-3', { shop_id: 't' }),
      order('SO-4', { customer_id: 'wang' }),
    ],
    sales_order_details: [
      line('SO-1', 'coat'),
      line('SO-1', 'late', 5),
      line('SO-2', 'voided'),
      line('SO-3', 'elsewhere'),
      line('SO-4', 'of others'),
    ],
    sales_exchanges: [order('EX-1')],
    sales_exchange_out_details: [line('EX-1', 'scarf')],
    sales_exchange_return_details: [line('EX-1', 'brought back')],
  })
  const productBusinessIds = [
    'coat',
    'late',
    'voided',
    'elsewhere',
    'of others',
    'scarf',
    'brought back',
  ]
  const li = { tenantId: 'a', shopId: 's', customerId: 'li', cutoffTime: new Date(5) }
  const service = createPricingService(database)
  const bought = await service.getCustomerRepurchaseMapAtTime({ ...li, productBusinessIds })
  expect([...bought].flatMap(([id, isBought]) => (isBought ? [id] : []))).toEqual(['coat', 'scarf'])
  expect(bought.size).toBe(productBusinessIds.length)

  const context = new BusinessReadContext(database)
  const bound = service.bind(context)
  const read = () => bound.getCustomerRepurchaseMapAtTime({ ...li, productBusinessIds: ['coat'] })
  expect(await context.withConsistentRead(read)).toEqual(new Map([['coat', true]]))
  await expect(read()).rejects.toThrow('not reading this database')
})
