import { expect, it, vi } from 'vitest'
import { openTestDatabase, storeRows } from '../../../database/testDatabase'
import type { ShowAlert } from '../../../platform/alertQueue'
import { rememberDiscardedWork } from '../discardedWork'
import { type NoticeNeeds, tellOfDiscardedWork } from './discardedWorkNotice'

it('tells once of work that the server did not take, with what is needed to enter it again', async () => {
  const database = await openTestDatabase()
  await storeRows(database, {
    customers: [{ id: 'c1', name: '王姐' }],
    product_skus: [{ business_id: 's1', sku: 'A1__红__M' }],
  })
  const showAlert = vi.fn<ShowAlert>(async () => null)
  const giveBackCounts = vi.fn<NoticeNeeds['giveBackCounts']>(async () => new Set(['s1']))
  const needs = { shopId: 'here', showAlert, giveBackCounts }
  const line = { productBusinessId: 'p1', skuBusinessId: 's1', quantity: 2, unitPrice: 49.5 }
  const gone = { ...line, skuBusinessId: 's2', unitPrice: Number.NaN }
  await rememberDiscardedWork(database, [
    { what: 'number', table: 'sales_orders', name: 'SO1', newName: 'SO2' },
    { what: 'returned', table: 'products', name: 'X1' },
    {
      what: 'change',
      table: 'customers',
      name: '王姐',
      reason: { code: 'E_SYNC_UNIQUE_VIOLATION', field: 'phone' },
    },
    {
      what: 'entry',
      table: 'expenses',
      name: 'FY1',
      reason: { code: 'E_SYNC_PERMISSION_DENIED' },
    },
    {
      what: 'entry',
      table: 'sales_orders',
      name: 'SO3',
      customerId: 'c1',
      cash: 160,
      lines: [line, gone],
    },
    {
      what: 'entry',
      table: 'sales_exchanges',
      name: 'EX1',
      cash: -88,
      lines: [
        { ...line, way: 'back' },
        { ...line, way: 'out', quantity: 1 },
      ],
    },
    {
      what: 'entry',
      table: 'inventory_checks',
      name: 'IC1',
      ...{ shopId: 'here', reason: { code: 'stock_moved' } },
      lines: [{ ...line, difference: -1 }, gone],
    },
    {
      what: 'entry',
      table: 'inventory_checks',
      name: 'IC2',
      ...{ shopId: 'elsewhere', reason: { code: 'stock_moved' } },
      lines: [{ ...line, quantity: 7, difference: 3 }],
    },
  ])
  await Promise.all([tellOfDiscardedWork(database, needs), tellOfDiscardedWork(database, needs)])
  await tellOfDiscardedWork(database, needs)
  expect(showAlert.mock.calls.map(([{ message }]) => message)).toEqual([
    [
      '销售单 SO1 的单号已被占用，改为 SO2',
      '商品 X1 删除后又有单据用到，已恢复',
      '客户 王姐 的修改未生效：手机号已被占用',
      '费用单 FY1 未能保存：你没有相应权限，请联系店主',
      '销售单 SO3 未能保存，请重新录入',
      '　王姐',
      '　已收 ¥160',
      '　A1__红__M × 2，单价 ¥49.5',
      '　商品 × 2',
      '退换货单 EX1 未能保存，请重新录入',
      '　已付 ¥88',
      '　退回 A1__红__M × 2，单价 ¥49.5',
      '　换出 A1__红__M × 1，单价 ¥49.5',
      '盘点单 IC1 未能保存：盘点期间库存有变动，请重新盘点',
      '　商品 × 2',
      '　其余商品点好的数量已放回盘点页面',
      // Where the user works now, the books say something else.
      '盘点单 IC2 未能保存：盘点期间库存有变动，请重新盘点',
      '　A1__红__M × 7，单价 ¥49.5',
    ].join('\n'),
  ])
  expect(giveBackCounts.mock.calls[0]?.[0].map(({ quantity }) => quantity)).toEqual([2, 2])
})

it.each([
  ['已同步，请核对', ['number', 'returned', 'sold_twice']],
  ['部分内容未能同步', ['returned', 'merged']],
] as const)('says %s of work that was %j', async (title, fates) => {
  const database = await openTestDatabase()
  const works = fates.map((what) => ({ what, table: 'products', name: 'X1' }))
  await rememberDiscardedWork(database, works)
  const showAlert = vi.fn<ShowAlert>(async () => null)
  const giveBackCounts = async () => new Set<string>()
  await tellOfDiscardedWork(database, { shopId: 'here', showAlert, giveBackCounts })
  expect(showAlert.mock.calls[0]?.[0].title).toBe(title)
})

it('tells of goods without colours and sizes once, by the code of the product', async () => {
  const database = await openTestDatabase()
  await rememberDiscardedWork(database, [
    { what: 'merged', table: 'products', name: 'X1' },
    { what: 'merged', table: 'product_skus', name: 'X1__默认' },
  ])
  const showAlert = vi.fn<ShowAlert>(async () => null)
  const giveBackCounts = async () => new Set<string>()
  await tellOfDiscardedWork(database, { shopId: 'here', showAlert, giveBackCounts })
  expect(showAlert.mock.calls[0]?.[0].message).toBe('商品 X1 已由其他设备录入，以其为准')
})
