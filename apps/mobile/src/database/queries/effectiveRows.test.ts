/*
 * Checks which stored rows count as in force once cancelled documents, reversed receipts, older
 * versions and other tenants are mixed among them. One database is filled up front and only read
 * afterwards. The same expectations run through the read of a whole table and the read by field,
 * so both paths must agree. The last test looks at purchase arrivals, which must pass over a
 * cancelled order too.
 */
import { type Database, Q } from '@nozbe/watermelondb'
import { beforeAll, describe, expect, test } from 'vitest'
import { openTestDatabase, storeRows } from '../testDatabase'
import { readEffectiveRows, readEffectiveRowsByField } from './effectiveRows'
import { readLatestPurchaseArrivals } from './purchaseArrivals'

/**
 * Both stand for tenant 'a' and differ only in being the latest version. A row that spreads one
 * may still override it, as the line of tenant 'b' does.
 */
const live = { tenant_id: 'a', is_latest: true }
const old = { tenant_id: 'a', is_latest: false }

let shop: Database
beforeAll(async () => {
  shop = await openTestDatabase()
  await storeRows(shop, {
    sales_orders: [
      { ...old, id: 'sold v1', bill_no: 'SO-1', status: 'confirmed', bill_date: 1 },
      { ...live, id: 'sold', bill_no: 'SO-1', status: 'completed', bill_date: 1 },
      { ...live, id: 'sold later', bill_no: 'SO-2', status: 'completed', bill_date: 2 },
      { ...old, id: 'void v1', bill_no: 'SO-3', status: 'confirmed' },
      { ...live, id: 'void', bill_no: 'SO-3', status: 'cancelled' },
    ],
    sales_order_details: [
      { ...live, id: 'line', bill_no: 'SO-1' },
      { ...old, id: 'line v1', bill_no: 'SO-1' },
      { ...live, id: 'void line', bill_no: 'SO-3' },
      { ...live, id: 'line of another tenant', bill_no: 'SO-1', tenant_id: 'b' },
    ],
    receipts: [
      { id: 'received', tenant_id: 'a', bill_no: 'RCT-1' },
      { id: 'undone', tenant_id: 'a', bill_no: 'RCT-2' },
      { id: 'reversal', tenant_id: 'a', bill_no: 'RCT-CAN-2' },
    ],
    purchase_orders: [
      { ...live, bill_no: 'PO-1', status: 'completed', bill_date: 10 },
      { ...live, bill_no: 'PO-2', status: 'completed', bill_date: 20 },
      { ...live, bill_no: 'PO-3', status: 'cancelled', bill_date: 30 },
    ],
    purchase_order_details: [
      { ...live, id: 'second', bill_no: 'PO-2', sku_business_id: 'shirt', created_at: 20 },
      { ...live, id: 'first', bill_no: 'PO-1', sku_business_id: 'shirt', created_at: 10 },
      { ...live, id: 'cancelled', bill_no: 'PO-3', sku_business_id: 'shirt', created_at: 30 },
    ],
  })
})

function idsOf(rows: readonly { readonly id: string }[]): readonly string[] {
  // Sorted because these reads promise no order, so the expected ids have to be listed in sorted
  // order as well.
  return rows.map(({ id }) => id).sort()
}

describe('rows in force', () => {
  test.each([
    { table: 'sales_orders', rows: ['sold', 'sold later'] },
    { table: 'sales_order_details', rows: ['line'] },
    { table: 'receipts', rows: ['received'] },
  ] as const)(
    'of $table leave out what was voided, and what voided it',
    async ({ table, rows }) => {
      // The line of SO-3 is itself latest and not deleted. Only its cancelled header can rule it
      // out.
      expect(idsOf(await readEffectiveRows(shop, { table, tenantId: 'a' }))).toEqual(rows)
      // The reversal's number RCT-CAN-2 isn't in the list. RCT-2 can drop out only if the reader
      // fetches the reversal on its own as proof.
      const values = ['SO-1', 'SO-2', 'SO-3', 'RCT-1', 'RCT-2']
      const byBill = { table, tenantId: 'a', field: 'bill_no', values }
      expect(idsOf(await readEffectiveRowsByField(shop, byBill))).toEqual(rows)
    },
  )

  test.each([
    { table: 'sales_orders', rows: ['sold', 'sold later', 'sold v1'] },
    { table: 'sales_order_details', rows: ['line', 'line v1'] },
  ] as const)('of $table have all versions when history is asked for', async ({ table, rows }) => {
    const request = { table, tenantId: 'a', historicalDetails: true }
    // The first version of SO-1 comes back because the bill still stands. That of SO-3 stays out
    // although it says 'confirmed', since the bill's latest version is cancelled.
    expect(idsOf(await readEffectiveRows(shop, request))).toEqual(rows)
  })

  test('may be sorted, but are paged by their reader', async () => {
    const read = (...clauses: readonly Q.Clause[]) =>
      readEffectiveRows(shop, { table: 'sales_orders', tenantId: 'a', clauses })
    const newestFirst = await read(Q.sortBy('bill_date', Q.desc))
    // Read without idsOf, which would sort the ids and hide the order under test.
    expect(newestFirst.map(({ id }) => id)).toEqual(['sold later', 'sold'])
    await expect(read(Q.take(1))).rejects.toThrow(
      'Effective business pagination must follow validity filtering',
    )
  })
})

test('goods arrived last with the newest purchase that still stands', async () => {
  const { latestBySku, billDates } = await readLatestPurchaseArrivals(shop, 'a', ['shirt', 'sock'])
  // PO-3 is the newest at 30 but cancelled, so the line of PO-2 at 20 wins over that of PO-1 at
  // 10. The sock was never bought and has no entry.
  expect(Object.entries(latestBySku).map(([sku, line]) => [sku, line.id])).toEqual([
    ['shirt', 'second'],
  ])
  // The dates cover each standing purchase of the shirt, not just the one that won.
  expect(billDates).toEqual({ 'PO-1': new Date(10), 'PO-2': new Date(20) })
})
