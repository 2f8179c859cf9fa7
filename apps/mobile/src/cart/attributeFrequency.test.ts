import type { Database } from '@nozbe/watermelondb'
import { beforeAll, expect, it } from 'vitest'
import { openTestDatabase, storeRows } from '../database/testDatabase'
import {
  buildPurchaseAttributeFrequencySql,
  fetchPurchaseAttributeFrequencyMaps,
  sortAttributes,
} from './attributeFrequency'
import { readSpecAxisFillers, registerTenantAttributes } from './specFillers'

const SINCE = 100
const line = (billNo: string, color: string, fields = {}) => ({
  tenant_id: "o'shop",
  bill_no: billNo,
  is_latest: true,
  color_name: color,
  size_name: 'M',
  created_at: SINCE + 1,
  ...fields,
})

let shop: Database
beforeAll(async () => {
  shop = await openTestDatabase()
  const order = { tenant_id: "o'shop", is_latest: true }
  await storeRows(shop, {
    purchase_orders: [
      { ...order, bill_no: 'PO-1', status: 'completed' },
      { ...order, bill_no: 'PO-2', status: 'cancelled' },
      { ...order, bill_no: 'PO-3', status: 'completed', is_deleted: true },
    ],
    purchase_order_details: [
      line('PO-1', '红'),
      line('PO-1', '红'),
      line('PO-1', '蓝'),
      line('PO-1', ''),
      line('PO-1', '红', { is_latest: false }),
      line('PO-1', '红', { created_at: SINCE }),
      line('PO-2', '红'),
      line('PO-3', '红'),
      line('PO-1', '红', { tenant_id: 'other' }),
    ],
  })
})

it('counts colours and sizes of recent purchases in force, with SQL and without', async () => {
  const withoutSql: Database = Object.create(shop, {
    adapter: { value: { underlyingAdapter: {} } },
  })
  for (const database of [shop, withoutSql]) {
    const counts = await fetchPurchaseAttributeFrequencyMaps(database, "o'shop", SINCE)
    expect([...counts.colors].sort()).toEqual([
      ['红', 2],
      ['蓝', 1],
    ])
    expect([...counts.sizes]).toEqual([['M', 4]])
  }
  expect(() => buildPurchaseAttributeFrequencySql('a', 0, 'brand')).toThrow(
    'unsupported column "brand"',
  )
})

it('puts what is chosen first, then what is bought often', () => {
  const attribute = (name: string, sortOrder = 0) => ({ id: name, name, sortOrder })
  const attributes = [attribute('a'), attribute('b'), attribute('c', 1), attribute('d')]
  const counts = new Map([
    ['a', 5],
    ['b', 1],
    ['c', 5],
  ])
  const order = sortAttributes(attributes, ['b'], counts).map(({ name }) => name)
  expect(order).toEqual(['b', 'a', 'c', 'd'])
})

it('finds the shop’s own words for "not split"', () => {
  const size = { id: 's', name: ' 不分码 ', sortOrder: 3 }
  registerTenantAttributes(() => ({ globalColors: [{ id: 'c', name: '红' }], globalSizes: [size] }))
  expect(readSpecAxisFillers()).toMatchObject({ axis1: undefined, axis2: size })
  registerTenantAttributes(undefined)
  expect(readSpecAxisFillers()).toMatchObject({ axis1: undefined, axis2: undefined })
})
