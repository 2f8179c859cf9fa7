import type { Database } from '@nozbe/watermelondb'
import { beforeAll, expect, test } from 'vitest'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import { BusinessReadContext } from '../readContext'
import { MobilePartnerBusinessReader } from './debtReader'
import { createPartnerQuoteRepository, loadPartnerTradeFacts } from './tradeFacts'

const live = { tenant_id: 'a', shop_id: 's', is_latest: true }
const order = (bill_no: string, bill_date: number, row: object = {}) => ({
  ...live,
  bill_no,
  bill_date,
  customer_id: 'li',
  created_at: 7,
  ...row,
})
const line = (bill_no: string, sku: string, unit_price: number, row: object = {}) => ({
  ...live,
  bill_no,
  sku_business_id: sku,
  product_business_id: sku.slice(0, 4),
  unit_price,
  ...row,
})

let shop: Database
beforeAll(async () => {
  shop = await openTestDatabase()
  await storeRows(shop, {
    sales_orders: [
      order('SO-1', 10),
      order('SO-2', 20, { status: 'cancelled' }),
      order('SO-3', 30, { customer_id: 'wang' }),
      order('SO-4', 40, { shop_id: 't' }),
      order('SO-5', 0),
    ],
    sales_order_details: [
      line('SO-1', 'coat/red', 100),
      line('SO-1', 'coat/blue', 90, { event_type: 'cancelled' }),
      line('SO-2', 'coat/red', 1),
      line('SO-3', 'coat/red', 2),
      line('SO-4', 'coat/red', 80, { shop_id: 't' }),
      line('SO-5', 'scarf/red', 5, { product_business_id: 'scarf' }),
      line('SO-1', 'coat/red', 3, { is_latest: false }),
    ],
    sales_exchanges: [order('EX-1', 15)],
    sales_exchange_out_details: [line('EX-1', 'coat/blue', 95)],
  })
})

const deals = {
  tenantId: 'a',
  shopId: 's',
  scope: 'shop',
  price: 'agreed',
  partnerId: 'li',
  skuBusinessIds: ['coat/red', 'coat/blue'],
  productBusinessIds: ['coat', 'scarf'],
} as const

test('a partner traded what stands on documents in force, each line once', async () => {
  const read = async (part: object = {}) =>
    (await loadPartnerTradeFacts(shop, { ...deals, source: 'sales_order', ...part }))
      .map(({ piecePrice, billDateMs, cancelled }) => [piecePrice, billDateMs, cancelled])
      .sort()
  const inShop = [
    [100, 10, false],
    [5, 7, false],
    [90, 10, true],
  ]
  expect(await read()).toEqual(inShop)
  expect(await read({ scope: 'tenant' })).toEqual([...inShop, [80, 40, false]].sort())
  expect(await read({ shopId: undefined })).toEqual([])
  expect(await read({ partnerId: '' })).toEqual([])
  expect(await read({ skuBusinessIds: [''], productBusinessIds: [] })).toEqual([])
})

test('customers without a name have their last prices too, among thousands of sales', async () => {
  const database = await openTestDatabase()
  const billNos = Array.from({ length: 1001 }, (_, index) => `SO-${index}`)
  await storeRows(database, {
    sales_orders: billNos.map((billNo, index) => order(billNo, index + 1)),
    sales_order_details: [line('SO-7', 'coat/red', 70), line('SO-900', 'coat/red', 90)],
  })
  const facts = await loadPartnerTradeFacts(database, { ...deals, source: 'sales_order' })
  expect(facts.map(({ piecePrice }) => piecePrice).sort()).toEqual([70, 90])
})

test('the last deal gives the price, and every id that was asked for has an answer', async () => {
  const { loadPartnerQuotes } = createPartnerQuoteRepository(shop)
  const quotes = await loadPartnerQuotes({
    ...deals,
    partnerRole: 'customer',
    sources: ['sales_order', 'sales_exchange_out'],
    skuBusinessIds: [...deals.skuBusinessIds, 'temp_1'],
  })
  expect(Object.fromEntries(quotes.bySku)).toEqual({
    'coat/blue': 95,
    'coat/red': 100,
    temp_1: null,
  })
  expect(Object.fromEntries(quotes.byProduct)).toEqual({ coat: 95, scarf: 5 })
  const foreign = { ...deals, partnerRole: 'supplier', sources: ['sales_order'] } as const
  await expect(loadPartnerQuotes(foreign)).rejects.toThrow('do not belong to role "supplier"')
})

test('a new deal starts from the last price that was agreed, and a return from what was paid', async () => {
  const database = await openTestDatabase()
  await storeRows(database, {
    sales_orders: [
      order('SO-1', 10, { total_amount: 120, discount_amount: 12 }),
      order('SO-2', 20),
    ],
    sales_order_details: [
      line('SO-1', 'coat/L', 100),
      line('SO-1', 'sock/L', 20),
      line('SO-2', 'sock/L', 0),
      line('SO-2', 'scarf/L', 0, { product_business_id: 'scarf' }),
    ],
    sales_exchanges: [
      order('EX-1', 20, { out_total_amount: 150, discount_amount: 15 }),
      // Of goods that are named by their tag another style goes out than comes back.
      order('EX-2', 60),
    ],
    sales_exchange_return_details: [
      line('EX-1', 'coat/L', 90),
      line('EX-2', 'tags', 200, { product_code: 'T200' }),
    ],
    sales_exchange_out_details: [
      line('EX-1', 'coat/XL', 100),
      line('EX-1', 'vest/L', 50),
      line('EX-2', 'tags', 30, { product_code: 'T30' }),
    ],
  })
  const { loadPartnerQuotes } = createPartnerQuoteRepository(database)
  const read = async (price: 'agreed' | 'paid') => {
    const sources = ['sales_order', 'sales_exchange_out'] as const
    const productBusinessIds = ['coat', 'sock', 'vest', 'scarf', 'tags']
    const goods = { skuBusinessIds: ['sock/L'], productBusinessIds }
    const asked = { ...deals, partnerRole: 'customer', sources, price, ...goods } as const
    const { bySku, byProduct } = await loadPartnerQuotes(asked)
    return Object.fromEntries([...bySku, ...byProduct])
  }
  const agreed = { 'sock/L': 20, coat: 100, sock: 20, vest: 50, scarf: null, tags: 30 }
  expect(await read('agreed')).toEqual(agreed)
  const paid = { 'sock/L': 0, coat: 90, sock: 0, vest: 45, scarf: 0, tags: 30 }
  expect(await read('paid')).toEqual(paid)
})

test('a slip says what the customer owed before it, after it, and what it added', async () => {
  const flow = (referenceNo: string, amount: number, time: number, row: object = {}) => ({
    ...live,
    partner_type: 'customer',
    partner_id: 'li',
    reference_type: 'sales',
    reference_no: referenceNo,
    amount,
    occurred_at: time,
    ...row,
  })
  const { is_latest: _, ...elsewhere } = { ...flow('SO-9', 1000, 1), shop_id: 't' }
  const flows = [flow('SO-1', 50, 1), flow('SO-2', 30, 2), flow('SO-3', 9, 3)]
  await storeRows(shop, {
    partner_ar_flows: [...flows.map(({ is_latest: _, ...row }) => row), elsewhere],
  })
  const context = new BusinessReadContext(shop)
  const reader = new MobilePartnerBusinessReader(shop, context)
  const li = {
    tenantId: 'a',
    partnerType: 'customer',
    partnerId: 'li',
    shops: { kind: 'shop', shopId: 's' },
  } as const
  const second = { kind: 'sales_order', billNo: 'SO-2', openingUnpaid: 30 } as const
  const debt = await context.withConsistentRead(() => reader.readDocumentDebt(li, second))
  expect(debt).toEqual({ previousDebt: 50, totalDebt: 80 })
  await expect(reader.readDocumentDebt(li, second)).rejects.toThrow('not reading this database')
})
