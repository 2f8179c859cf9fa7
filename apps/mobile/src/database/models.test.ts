/*
 * Checks that the record classes and the tables agree. A test repeated for each table writes its
 * declared columns through the camel-case fields and reads them back, as a raw row and as a
 * record. The others cover null defaults, compile-time types, the uniqueness of live product rows,
 * and the lookup of orders that replaced a voided purchase. The tests of the fields share one
 * database, while the last two open their own.
 */
import { snakeToCamel } from '@corvane/shared/records'
import type { Column } from '@corvane/shared/sync'
import { describe, expect, expectTypeOf, test } from 'vitest'
import { MOBILE_MODEL_CLASSES, type PurchaseOrder, recordsOf, type SalesOrder } from './models'
import { storeBatch } from './objectLayer/ownBatches'
import { TABLES } from './schema/tables'
import { openTestDatabase, storeRows } from './testDatabase'

test('each table has one class', () => {
  const tables = MOBILE_MODEL_CLASSES.map(({ table }) => table)
  // Both sides are sorted lists, so a table without a class, a class without a table and two
  // classes for one table all fail here.
  expect(tables.sort()).toEqual(Object.keys(TABLES).sort())
})

describe('fields', async () => {
  const database = await openTestDatabase()

  test.each(Object.entries<Readonly<Record<string, Column>>>(TABLES))(
    'of %s write and read their columns',
    async (table, columns) => {
      const fields = Object.entries(columns).map(([column, declared], index) => ({
        name: snakeToCamel(column),
        value: someValue(declared, index),
      }))
      const record = await database.write(async () => {
        const created = database.get(table).prepareCreate((given) => {
          for (const { name, value } of fields) Reflect.set(given, name, value)
        })
        await storeBatch(database, [created])
        return created
      })
      const [stored] = await database.get(table).query().unsafeFetchRaw()
      // SQLite holds booleans as 0 or 1 and dates as milliseconds, so true is expected as 1 and
      // new Date(3) as 3. A text such as 'text 0' gives NaN and is compared as it is.
      expect(Object.keys(columns).map((column) => stored[column])).toEqual(
        fields.map(({ value }) => (Number.isNaN(Number(value)) ? value : Number(value))),
      )
      expect(fields.map(({ name }) => Reflect.get(record, name))).toEqual(
        fields.map(({ value }) => value),
      )
    },
  )

  test('without a value are null, not 0 and not 1970', async () => {
    await storeRows(database, { products: [{ id: 'unpriced' }] })
    const product = await recordsOf(database, 'products').find('unpriced')
    expect(product).toMatchObject({ costPrice: null, effectiveAt: null, brandId: null })
  })

  test('have the types of their columns', () => {
    expectTypeOf<SalesOrder['billNo']>().toEqualTypeOf<string>()
    expectTypeOf<SalesOrder['customerId']>().toEqualTypeOf<string | null>()
    expectTypeOf<SalesOrder['isLatest']>().toEqualTypeOf<boolean>()
    expectTypeOf<SalesOrder['billDate']>().toEqualTypeOf<Date>()
    expectTypeOf<SalesOrder['cancelledAt']>().toEqualTypeOf<Date | null>()
    expectTypeOf<SalesOrder['paidAmount']>().toEqualTypeOf<number>()
  })
})

test('a product, a SKU and a supplier price have one live row each', async () => {
  const database = await openTestDatabase()
  const live = { tenant_id: 't', is_latest: true, business_id: 'coat' }
  const nameless = { ...live, business_id: '' }
  // All five fit together: deletion, another tenant and an empty business id each take a row out
  // of the rule, and the empty one even appears twice. A second live coat of tenant t is refused.
  await storeRows(database, {
    products: [
      live,
      { ...live, is_deleted: true },
      { ...live, tenant_id: 'u' },
      nameless,
      nameless,
    ],
  })
  await expect(storeRows(database, { products: [live] })).rejects.toThrow('UNIQUE')
})

test('a voided purchase knows the purchases written in its place', async () => {
  const database = await openTestDatabase()
  const live = { tenant_id: 't', is_latest: true }
  // 'written' and 'voided' are two versions of PO-1, so replacements naming either count. The
  // other PO-3 row is not marked latest, PO-4 is deleted and PO-5 names no original, which leaves
  // 'second' and 'third'.
  await storeRows(database, {
    purchase_orders: [
      { id: 'written', tenant_id: 't', bill_no: 'PO-1' },
      { ...live, id: 'voided', bill_no: 'PO-1' },
      { ...live, id: 'second', bill_no: 'PO-2', original_order_id: 'written' },
      { ...live, id: 'third', bill_no: 'PO-3', original_order_id: 'voided' },
      { tenant_id: 't', bill_no: 'PO-3', original_order_id: 'voided' },
      { ...live, bill_no: 'PO-4', original_order_id: 'voided', is_deleted: true },
      { ...live, bill_no: 'PO-5' },
    ],
  })
  const order = await database.get<PurchaseOrder>('purchase_orders').find('voided')
  const recreated = await order.getRecreatedOrders()
  expect(recreated.map(({ id }) => id)).toEqual(['second', 'third'])
})

/**
 * The index makes numbers, texts and times differ between columns, so a field wired to the wrong
 * one shows up: at index 3 a number is 3.5 and a time is 3 ms after the start of 1970. The half
 * also reveals a number cut to an integer.
 */
function someValue(declared: Column, index: number): string | number | boolean | Date {
  if (declared.startsWith('text')) return `text ${index}`
  if (declared.startsWith('boolean')) return true
  return declared.startsWith('time') ? new Date(index) : index + 0.5
}
