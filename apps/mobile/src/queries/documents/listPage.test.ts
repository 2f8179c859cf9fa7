/*
 * Checks that document lists show the right rows in the right order, whichever engine reads them.
 * Small sets of orders, lines, customers and account flows are stored first, and most cases then
 * ask `fetchDocumentListPage` for a page and compare bill numbers. Later tests look at single
 * parts: anchors, the building of SQL, the fallback to memory, the tables a list depends on and
 * the indexes its statement uses. The tests on `shop` share one database and only read it, so a
 * row added there can change many expected results.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeAll, describe, expect, test } from 'vitest'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import { indexesUsedBy, openPulledDatabase } from '../../database/testPlans'
import { BusinessReadContext } from '../readContext'
import { ENGINES } from '../testEngines'
import { documentAnchor, resolveDocumentAnchorIndex } from './anchors'
import { type DocumentListPageRequest, fetchDocumentListPage, toPageSpec } from './listPage'
import { type DocumentListQuery, documentListDependencyTables } from './listQuery'
import { buildDocumentListPageSql, buildDocumentListSourceSql } from './listSql'

/**
 * The plainest query, which each case spreads and overrides. Tenant `a` matters, since one stored
 * order belongs to `b`.
 */
const SALES: DocumentListQuery<'sales_orders'> = {
  table: 'sales_orders',
  tenantId: 'a',
  latestOnly: true,
  dateColumn: 'bill_date',
  equals: [],
  orEquals: [],
  comparisons: [],
  dateRange: {},
}
/**
 * Being `shopScoped`, these lines are filtered by the shop of the query as well, not just the
 * orders.
 */
const LINES = { table: 'sales_order_details', shopScoped: true } as const
const keyword = (text: string) => ({
  keyword: {
    text,
    textColumns: ['bill_no', 'customer_name', 'remark'],
    detailTables: [LINES],
    partnerMasterEntity: 'customers',
    partnerIdField: 'customer_id',
    partnerNameField: 'customer_name',
  } as const,
})
const product = (productBusinessId: string, detailTables: readonly (typeof LINES)[] = [LINES]) => ({
  productFilter: { productBusinessId, detailTables },
})

const mine = { tenant_id: 'a' }
const live = { ...mine, is_latest: true, shop_id: 's' }
/**
 * `row` is spread last, so a case can override any default, even the shop or `is_latest`.
 */
const order = (billNo: string, bill_date: number, row: object = {}) => ({
  ...live,
  bill_no: billNo,
  bill_date,
  status: 'completed',
  created_at: 1,
  ...row,
})
/**
 * The product code serves as the SKU's id too, which is how a line with `K1__coat` leads to the
 * product `coat`.
 */
const line = (billNo: string, product_code: string, row: object = {}) => ({
  ...live,
  bill_no: billNo,
  product_code,
  sku_business_id: product_code,
  ...row,
})

let shop: Database
// Three rows must not show up in the plain list: the old version of SO-5, whose date of 90 would
// put it on top, the deleted SO-6 and SO-7 of the other tenant. The line of SO-5 with the coat is
// outdated too, so searches for the coat find only SO-1 and SO-3.
beforeAll(async () => {
  shop = await openTestDatabase()
  await storeRows(shop, {
    customers: [
      { ...mine, id: 'li', name: ' 李四 ', phone: '138' },
      { ...mine, id: 'gone', name: '李五', is_deleted: true },
    ],
    product_skus: [{ ...live, business_id: 'K1__coat', product_business_id: 'coat' }],
    sales_orders: [
      order('SO-1', 10, { customer_id: 'li', customer_name: '旧名', final_amount: 5 }),
      order('SO-2', 20, { customer_name: '李四', final_amount: 15 }),
      order('SO-3', 30, { remark: '打9折 100%', shop_id: 't' }),
      order('SO-4', 30, { status: 'cancelled' }),
      order('SO-5', 30, { created_at: 2 }),
      order('SO-5', 90, { is_latest: false }),
      order('SO-6', 5, { is_deleted: true }),
      order('SO-7', 7, { tenant_id: 'b' }),
    ],
    sales_order_details: [
      line('SO-1', 'K1__coat'),
      line('SO-3', 'K1__coat', { shop_id: 't' }),
      line('SO-5', 'K1__coat', { is_latest: false }),
      line('SO-5', 'K2'),
    ],
  })
})

const all = { offset: 0, limit: 10 }

describe.each(ENGINES)('a document list %s', (_, engine) => {
  // Shortens the page to the digits of its bill numbers, in order: SO-5, SO-4, SO-3 become "543".
  const list = async (part: Partial<DocumentListQuery<'sales_orders'>>, page = all) => {
    const { rows } = await fetchDocumentListPage(engine(shop), { ...SALES, ...part }, page)
    return rows.map(({ billNo }) => billNo.slice(3)).join('')
  }

  // Plain order is 54321: SO-5, SO-4 and SO-3 share the date 30, SO-5 leads by its later creation,
  // and SO-4 precedes SO-3 by its number. 李四 finds SO-2 by the name on it and SO-1 by customer id,
  // although that order carries an older name. "%" and "_" must match only themselves: as a
  // wildcard, "9_" would fit the 9折 in the remark of SO-3.
  test.each([
    ['every document, newest first, of equal ones the greater number', {}, '54321'],
    ['without voided ones', { excludeVoided: true }, '5321'],
    ['of a shop', { shopId: 's' }, '5421'],
    ['between two dates, both included', { dateRange: { startMs: 10, endMs: 20 } }, '21'],
    ['by equal values', { equals: [{ column: 'status', value: 'cancelled' }] }, '4'],
    [
      'by either of two values',
      {
        orEquals: [
          { column: 'shop_id', value: 't' },
          { column: 'customer_id', value: 'li' },
        ],
      },
      '31',
    ],
    [
      'by a comparison',
      { comparisons: [{ column: 'final_amount', op: '>=', value: 15 } as const] },
      '2',
    ],
    ['by a bill number, in small letters', keyword('so-2'), '2'],
    ['by the name of a customer, under that name or by their id', keyword('李四'), '21'],
    ['by the pinyin of a customer', keyword('lisi'), '21'],
    ['by the code of goods', keyword('coat'), '31'],
    ['by the code of goods as it is shown', keyword('K1/coat'), '31'],
    [
      'by a label',
      {
        keyword: {
          ...keyword('作废').keyword,
          labelled: [{ column: 'status', value: 'cancelled' }],
        },
      },
      '4',
    ],
    ['by goods of the shop only', { ...keyword('coat'), shopId: 't' }, '3'],
    ['by "%" as written', keyword('%'), '3'],
    ['by "_" as written', keyword('_'), '31'],
    ['by a text that stands nowhere', keyword('9_'), ''],
    ['with a product', product('coat'), '31'],
    ['with a product that has no SKU', product('hat'), ''],
    ['with a product, but without lines to look in', product('coat', []), ''],
    ['by a keyword and a product', { ...keyword('9'), ...product('coat') }, '3'],
    ['of no tenant', { tenantId: '' }, ''],
  ])('%s', async (_, part, billNos) => {
    expect(await list(part)).toBe(billNos)
  })

  // Five orders in pages of two: the last page holds one, and `nextOffset` stops at 5, the number
  // of rows there are, not at 6.
  test('comes page by page and says when it ends', async () => {
    const pages = [0, 2, 4].map((offset) =>
      fetchDocumentListPage(engine(shop), SALES, { offset, limit: 2 }),
    )
    const [first, second, last] = await Promise.all(pages)
    expect([first?.rows.length, first?.hasMore, first?.nextOffset]).toEqual([2, true, 2])
    expect([second?.hasMore, second?.nextOffset]).toEqual([true, 4])
    expect([last?.rows.length, last?.hasMore, last?.nextOffset]).toEqual([1, false, 5])
    // A limit of 0 leaves the offset where it was.
    const none = await fetchDocumentListPage(engine(shop), SALES, { offset: 3, limit: 0 })
    expect(none).toEqual({ rows: [], hasMore: false, nextOffset: 3 })
  })
})

// The expected states follow from giving a customer's debt in the shop to their newest sales
// first. Li owes 15 for three sales of 10: L-1 is open in full, L-2 by 5, and L-3 is settled. Zhao
// owes 9: goods worth 4 came back from Z-2, so it takes only 6, and the other 3 fall on Z-1.
// Without that exchange Z-2 would take all 9.
test.each(ENGINES)('tells how far accounts have settled documents %s', async (_, engine) => {
  const database = await openTestDatabase()
  // Each sale is stored as confirmed with nothing paid, so the stored columns alone can't tell the
  // three states apart.
  const sale = (customer_id: string, billNo: string, date: number) =>
    order(billNo, date, { customer_id, status: 'confirmed', final_amount: 10, paid_amount: 0 })
  await storeRows(database, {
    sales_orders: [
      ...['L-3', 'L-2', 'L-1'].map((billNo, index) => sale('li', billNo, index)),
      // Long paid for, by money for no sale in particular.
      ...Array.from({ length: 200 }, (_, index) => sale('wang', `W-${index}`, 10 + index)),
      sale('zhao', 'Z-1', 3),
      { ...sale('zhao', 'Z-2', 4), id: 'brought-back' },
    ],
    // What is owed for the rest of it explains her debt no more.
    sales_exchanges: [
      order('E-1', 5, { customer_id: 'zhao', original_order_id: 'brought-back', net_amount: -4 }),
    ],
    partner_ar_flows: [
      { ...mine, shop_id: 's', partner_type: 'customer', partner_id: 'li', amount: 15 },
      { ...mine, shop_id: 's', partner_type: 'customer', partner_id: 'zhao', amount: 9 },
      // In another shop she has credit.
      { ...mine, shop_id: 't', partner_type: 'customer', partner_id: 'li', amount: -15 },
    ],
  })
  // Asks for one document at a time, so `offset` counts documents in the wanted state, not stored
  // rows. The flow of -15 in shop `t` would cancel Li's debt if shops were mixed.
  const list = async (settled: string, offset = 0) => {
    const page = { offset, limit: 1 }
    const { rows, hasMore } = await fetchDocumentListPage(
      engine(database),
      { ...SALES, shopId: 's', settled },
      page,
    )
    return [...rows.map(({ billNo }) => billNo), hasMore]
  }
  // The 200 newer sales of Wang fill the first batch without a match, so the SQL way has to turn
  // to the open bills of the shop.
  expect(await list('confirmed')).toEqual(['L-1', false])
  // Z-2 comes before it at offset 0, and L-2 after it.
  expect(await list('partial', 1)).toEqual(['Z-1', true])
  expect(await list('partial', 2)).toEqual(['L-2', false])
  expect(await list('completed')).toEqual(['W-199', true])
  // The 200 sales of Wang are all newer, which puts L-3 at offset 200, the very end.
  expect(await list('completed', 200)).toEqual(['L-3', false])
})

describe.each(ENGINES)('a list that is opened again %s', (_, engine) => {
  let long: Database
  const PURCHASES = { ...SALES, table: 'purchase_orders', excludeVoided: true } as const
  // Dates fall as the index rises, so PO-000 is the newest and the index is the place in the list,
  // less one after the voided PO-060.
  const billNo = (number: number) => `PO-${String(number).padStart(3, '0')}`
  beforeAll(async () => {
    const database = await openTestDatabase()
    await storeRows(database, {
      purchase_orders: Array.from({ length: 200 }, (_, index) =>
        order(billNo(index), 1000 - index, index === 60 ? { status: 'cancelled' } : {}),
      ),
    })
    long = engine(database)
  })

  // Returns only how many rows came, since an anchor changes the length of the first page and not
  // its start.
  const reopen = async (anchor: DocumentListPageRequest['anchor'], offset = 0) => {
    const page = { offset, limit: 50, anchor }
    return (await fetchDocumentListPage(long, PURCHASES, page)).rows.length
  }

  test('reaches a page beyond the document that stood at the top', async () => {
    const at = (index: number) => ({ billNo: billNo(index), dateMs: 1000 - index, createdAtMs: 1 })
    // PO-120 has 119 documents before it, as PO-060 is voided, and a page of 50 is added to these.
    expect(await reopen(at(120))).toBe(119 + 50)
    expect(await reopen(at(0))).toBe(50)
    // The anchor counts for the first page only; with an offset the limit stays as asked.
    expect(await reopen(at(120), 50)).toBe(50)
    // Voided meanwhile, so that it isn't in the list any more.
    expect(await reopen(at(60))).toBe(60 + 50)
    // Its date was changed elsewhere.
    expect(await reopen({ ...at(120), dateMs: 1 })).toBe(119 + 50)
  })
})

// Both documents have the number A, so it takes their type to tell them apart. B is in neither row
// and is placed by date: 9 is newer than all, which gives 1, just past the heading, and 0 is older
// than all, which gives the last row, 2, instead of 3.
test('a heading between documents is no place to come back to, and the end is the last row', () => {
  const rows = [
    { kind: 'date', id: 'date:2' },
    { billNo: 'A', documentType: 'sales', businessDate: 2, createdAt: 1 },
    { billNo: 'A', documentType: 'purchase', businessDate: 1, createdAt: 1 },
  ]
  const indexOf = (row: object) =>
    resolveDocumentAnchorIndex(rows, documentAnchor(row, 'business_date'), 'business_date')
  expect(rows.slice(1).map(indexOf)).toEqual([1, 2])
  expect(indexOf({ billNo: 'B', businessDate: 9 })).toBe(1)
  expect(indexOf({ billNo: 'B', businessDate: 0 })).toBe(2)
})

// Columns and operators become part of the statement's text and can't be bound like values, so a
// bad column has to throw and an unknown operator has to turn into "=".
test('names that come from outside never reach the SQL', () => {
  const spec = toPageSpec(SALES, all, { ids: [], names: [] })
  const equals = [{ column: 'status = 1 OR 1', value: 1 }]
  expect(() => buildDocumentListSourceSql({ ...spec, equals })).toThrow(
    'buildDocumentListPageSql: unsafe identifier "status = 1 OR 1"',
  )
  const comparisons = [{ column: 'final_amount', op: '>', value: 1 } as const]
  // Slips in an operator that the type forbids, as data from outside could.
  Object.assign(comparisons[0] ?? {}, { op: '> 0 OR 1 =' })
  expect(buildDocumentListSourceSql({ ...spec, comparisons }).sql).toContain('final_amount = ?')
  expect(() => buildDocumentListSourceSql({ ...spec, limit: 0 })).toThrow('must be positive')
})

// A context that is handed in has to be reading already, or the call rejects before it fetches
// anything.
test('a page is read within the read of its caller, and in memory when SQL fails', async () => {
  const context = new BusinessReadContext(shop)
  await expect(fetchDocumentListPage(shop, SALES, all, context)).rejects.toThrow('not reading')
  const page = await context.withConsistentRead(() =>
    fetchDocumentListPage(shop, SALES, all, context),
  )
  expect(page.rows).toHaveLength(5)

  // A name that is refused in SQL, though the object layer knows the column.
  const equals = [{ column: 'STATUS', value: 'cancelled' }]
  // SQL refuses the capital letters, so finding SO-4 shows that the page came from memory.
  const found = await fetchDocumentListPage(shop, { ...SALES, equals }, all)
  expect(found.rows.map(({ billNo }) => billNo)).toEqual(['SO-4'])
})

// Leaving out voided receipts depends on the documents they were paid for, so these tables are
// listed as well. The order lines serve both the keyword and the product but are named once.
test('a list follows the tables that it reads', () => {
  const receipts = { ...SALES, table: 'receipts', excludeVoided: true } as const
  expect(documentListDependencyTables(receipts)).toEqual([
    'receipts',
    'sales_orders',
    'sales_exchanges',
  ])
  const filtered = { ...SALES, ...keyword('x'), ...product('coat') }
  expect(documentListDependencyTables(filtered)).toEqual([
    'sales_orders',
    'sales_order_details',
    'customers',
  ])
})

// Guards the speed of the lists: a change to the SQL that makes SQLite choose other indexes, or
// take them in another order, fails here even if the rows stay right.
test.each([
  [
    'receipts without voided ones',
    { table: 'receipts', latestOnly: false, dateColumn: 'receipt_date', excludeVoided: true },
    [
      'idx_receipts_tenant_deleted_receipt_date',
      'receipts_bill_no',
      'sales_orders_bill_no',
      'sales_exchanges_bill_no',
    ],
  ],
  ['sales', { excludeVoided: true }, ['idx_sales_orders_tenant_latest_bill_date']],
  [
    'sales by a keyword',
    keyword('K1'),
    ['idx_sales_orders_tenant_latest_bill_date', 'sales_order_details_shop_id'],
  ],
  [
    'sales of a product',
    product('coat'),
    [
      'idx_sales_orders_tenant_bill_no_latest',
      'sales_order_details_sku_business_id',
      'product_skus_product_business_id',
    ],
  ],
] as const)('a new device finds the newest %s by their indexes', async (_, part, indexes) => {
  const spec = toPageSpec({ ...SALES, shopId: 's', ...part }, all, { ids: [], names: [] })
  const { sql, params } = buildDocumentListPageSql(spec)
  expect(await indexesUsedBy(await openPulledDatabase(), sql, params)).toEqual(indexes)
})
