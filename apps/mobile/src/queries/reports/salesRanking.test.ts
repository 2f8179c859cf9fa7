/*
 * Runs the sales ranking against small test databases and checks ranks, figures, stock, names and
 * suppliers. One catalogue, filled once before the tests, serves the ranking and supplier tests,
 * which only read it; the tests that need other sales open their own. The figures added up in SQL
 * are held against those of the shared rule for the same rows, since two computations of one
 * number must agree to the cent. Grouping SKUs into products is tried on plain objects without a
 * database.
 */
import { collectSalesSkuAggregates } from '@corvane/shared/ledger'
import { safeSubtract } from '@corvane/shared/money'
import type { Database } from '@nozbe/watermelondb'
import { beforeAll, expect, test } from 'vitest'
import { storeRows } from '../../database/testDatabase'
import { openTestCatalogue } from '../products/testCatalogue'
import {
  attachPreferredSupplierNames,
  attachSpuInventoryTotals,
  getScopedProductSalesRanking,
} from './salesRanking'
import { loadSalesReportSlicesFromLocalDb } from './salesSlices'
import {
  groupBySpuSalesItems,
  groupBySpuSalesItemsWithPartnerDocs,
  type SkuSales,
} from './spuGroups'

const live = { tenant_id: 'a', shop_id: 's', is_latest: true }
/**
 * The product is the part of the SKU before the first slash, so "coat/red/S" belongs to "coat".
 * Cost is 10 a piece, which makes profits easy to follow: 5 pieces cost 50.
 */
const line = (bill_no: string, sku: string, quantity: number, amount: number) => ({
  ...live,
  bill_no,
  sku_business_id: sku,
  product_business_id: sku.split('/')[0] ?? '',
  product_code: 'of that day',
  quantity,
  amount,
  total_cost: quantity * 10,
})

let shop: Database
beforeAll(async () => {
  // Two suppliers are linked to the coat, and the later link is the default one, so age alone
  // would pick the wrong name. The hat's link leads to a supplier that is not stored.
  const link = { tenant_id: 'a', is_latest: true, product_business_id: 'coat' }
  shop = await openTestCatalogue({
    suppliers: [{ tenant_id: 'a', id: 'mill', name: '厂' }],
    product_suppliers: [
      { ...link, business_id: '1', supplier_id: 'other', created_at: 1 },
      { ...link, business_id: '2', supplier_id: 'mill', created_at: 2, is_default: true },
      { ...link, business_id: '3', supplier_id: 'gone', product_business_id: 'hat' },
    ],
  })
  // SO-1 sells for 180 instead of 200, so each of its two lines of 100 counts for 90. SO-2 is
  // cancelled and must leave no trace, though its 9 pieces would put the red coat first. EX-1
  // hands out 130 and takes back 100, which is its net amount of 30.
  await storeRows(shop, {
    sales_orders: [
      { ...live, bill_no: 'SO-1', total_amount: 200, discount_amount: 20, final_amount: 180 },
      { ...live, bill_no: 'SO-2', final_amount: 999, status: 'cancelled' },
    ],
    sales_order_details: [
      line('SO-1', 'coat/red/S', 1, 100),
      line('SO-1', 'hat/old none/one', 4, 100),
      line('SO-2', 'coat/red/S', 9, 999),
    ],
    sales_exchanges: [{ ...live, bill_no: 'EX-1', net_amount: 30 }],
    sales_exchange_out_details: [line('EX-1', 'coat/none/one', 5, 130)],
    sales_exchange_return_details: [line('EX-1', 'coat/red/S', 1, 100)],
  })
})

test('SKUs rank by what was sold of them, with their stock and their names of today', async () => {
  const rank = async (...order: ['quantity' | 'amount' | 'profit', number?]) =>
    (await getScopedProductSalesRanking(shop, { tenantId: 'a', shopId: 's' }, ...order)).map(
      ({ skuBusinessId }) => skuBusinessId,
    )
  // Pieces are 5, 4 and 0: the red coat was sold once in SO-1 and taken back once in EX-1, yet it
  // stays in the ranking.
  expect(await rank('quantity')).toEqual(['coat/none/one', 'hat/old none/one', 'coat/red/S'])
  // Profits are 130 - 50 = 80 for the first coat, 90 - 40 = 50 for the hat and -10 for the red
  // coat, which was sold for 90 and taken back for 100 at equal cost.
  expect(await rank('profit', 1)).toEqual(['coat/none/one'])
  const [coat] = await getScopedProductSalesRanking(shop, { tenantId: 'a', shopId: 's' })
  // The line itself carried the code "of that day", so this code can only come from the catalogue.
  expect(coat).toMatchObject({
    productCode: 'K1__大衣',
    categoryName: '大衣',
    inventory: 2,
    quantity: 5,
    outQuantity: 5,
    salesAmount: 130,
    profit: 80,
    documentKeys: new Set(['EX-1']),
  })
  const everywhere = await getScopedProductSalesRanking(shop, { tenantId: 'a' })
  // Stock belongs to a shop, so a report on the whole tenant shows 0 rather than a sum over shops.
  expect(everywhere.map(({ inventory }) => inventory)).toEqual([0, 0, 0])
})

test('SQLite adds up what the rule for sales adds up', async () => {
  const database = await openTestCatalogue()
  // The discount is whatever is missing to 100, the sum of the three lines below, so SO-1 has none
  // and SO-2 has 66.67 to share out.
  const sold = (bill_no: string, final_amount: number) => ({
    ...live,
    bill_no,
    total_amount: 100,
    discount_amount: 100 - final_amount,
    final_amount,
  })
  // Without a total cost the unit cost has to serve: 1.5 x 3.33 is 4.995, half a cent, where two
  // ways of rounding would part.
  const scarf = (bill_no: string, color_name: string, amount: number) => ({
    ...line(bill_no, 'scarf/red/one', 1.5, amount),
    color_name,
    total_cost: null,
    unit_cost_snapshot: 3.33,
  })
  // The blanks around the second colour must not make a colour of their own, and the coat's colour
  // differs on each bill although its SKU is the same.
  await storeRows(database, {
    sales_orders: [sold('SO-1', 100), sold('SO-2', 33.33)],
    sales_order_details: ['SO-1', 'SO-2'].flatMap((billNo) => [
      // Kept as one SKU, but sold in two colours.
      scarf(billNo, '红', 20),
      scarf(billNo, ' 蓝 ', 30),
      { ...line(billNo, 'coat/red/S', 1, 50), color_name: billNo },
    ]),
  })
  const scope = { tenantId: 'a' }
  const figures = (rows: readonly SkuSales[]) =>
    rows
      .map((row) => [row.skuBusinessId, row.quantity, row.salesAmount, row.profit].join(' '))
      .sort()
  // The scarf is "single" and is split by colour, the coat is "multi" and is not; the SQL has to
  // learn the same from the products table.
  const byRule = collectSalesSkuAggregates({
    ...(await loadSalesReportSlicesFromLocalDb(database, scope)),
    skuDescriptors: {},
    productSpecModeMap: { scarf: 'single', coat: 'multi' },
  })
  const expected = Object.values(byRule).map((row) => ({
    ...row,
    profit: safeSubtract(row.salesAmount, row.costAmount),
  }))
  // Two colours of the scarf and one coat, each added up over both bills.
  expect(expected).toHaveLength(3)
  // The first few are found in another way than all of them.
  for (const limit of [undefined, 9]) {
    // Nine is more than there are rows, so nothing is cut off, but a limit on quantity takes the
    // way that adds the money later. Both ways must give the same rows.
    const ranking = await getScopedProductSalesRanking(database, scope, 'quantity', limit)
    expect(figures(ranking)).toEqual(figures(expected))
  }
})

test('the cent of a discount falls on the same line on every device, in whatever order lines arrived', async () => {
  const database = await openTestCatalogue()
  // One cent cannot be split over two equal lines, so exactly one of them has to bear it. The
  // lines are stored against their sort order to show that the order of storing does not decide.
  const header = { ...live, discount_amount: 0.01 }
  await storeRows(database, {
    sales_orders: [{ ...header, bill_no: 'SO-1', total_amount: 2, final_amount: 1.99 }],
    sales_order_details: [
      { ...line('SO-1', 'coat/red/S', 1, 1), sort_order: 2 },
      { ...line('SO-1', 'coat/red/M', 1, 1), sort_order: 1 },
    ],
    sales_exchanges: [{ ...header, bill_no: 'EX-1', net_amount: 1.99 }],
    sales_exchange_out_details: [
      { ...line('EX-1', 'hat/red/S', 1, 1), sort_order: 2 },
      { ...line('EX-1', 'hat/red/M', 1, 1), sort_order: 1 },
    ],
  })
  const ranking = await getScopedProductSalesRanking(database, { tenantId: 'a' })
  const amounts = ranking.map((row) => [row.skuBusinessId, row.salesAmount])
  // The line with the lowest sort order bears the cent, on orders and exchanges alike: 1 - 0.01 =
  // 0.99.
  expect(Object.fromEntries(amounts)).toEqual({
    'coat/red/S': 1,
    'coat/red/M': 0.99,
    'hat/red/S': 1,
    'hat/red/M': 0.99,
  })
})

test('a product brings along its usual supplier and the stock of all its SKUs', async () => {
  const rows = ['coat', 'hat', 'scarf', ''].map((productBusinessId) => ({
    productBusinessId,
    inventory: 1,
  }))
  const supplied = await attachPreferredSupplierNames(shop, rows, 'a')
  // The default link wins for the coat, a link to an unknown supplier gives the placeholder name,
  // and a product without links gives null.
  expect(supplied.map(({ supplierName }) => supplierName)).toEqual(['厂', '未知供应商', null, null])
  const stocked = await attachSpuInventoryTotals(shop, rows, 'a', 's')
  // The 1 of each row is replaced by the sum over the product's SKUs, not added to it. The last
  // row has no product, so it keeps its 1.
  expect(stocked.map(({ inventory }) => inventory)).toEqual([7, 0, 0, 1])
  // Without a shop the very same array comes back, which toBe checks by identity.
  expect(await attachSpuInventoryTotals(shop, rows, 'a', undefined)).toBe(rows)
})

test('SKUs become products that add up to the cent, equal ones by their code', () => {
  const sku = (id: string, productBusinessId: string, quantity: number): SkuSales => ({
    skuBusinessId: id,
    productBusinessId,
    productCode: `code ${id}`,
    quantity,
    salesAmount: quantity,
    profit: -quantity,
  })
  // In plain floating point 2.1 + 0.2 is 2.3000000000000003, which would put this product ahead of
  // "z" by a hair instead of level with it.
  const first = { ...sku('b1', 'b', 2.1), inventory: 3, documentKeys: new Set(['SO-1']) }
  const rows: readonly SkuSales[] = [
    sku('z', '', 2.3),
    first,
    sku('b2', 'b', 0.2),
    sku('c', 'c', 9),
  ]
  const groups = groupBySpuSalesItemsWithPartnerDocs(rows)
  // "b" and "z" are level at 2.3, so "code b1" goes before "code z". The SKU without a product
  // stands as a group under its own id.
  expect(groups.map((group) => [group.productBusinessId, group.quantity, group.skuCount])).toEqual([
    ['c', 9, 1],
    ['b', 2.3, 2],
    ['z', 2.3, 1],
  ])
  expect(groups[1]).toMatchObject({
    productCode: 'code b1',
    inventory: 3,
    partnerDocumentKeys: new Set(['SO-1']),
  })
  const plain = groupBySpuSalesItems(rows, 'profit')
  // Profits are the negated quantities, so the order turns round, while the two level groups still
  // stand by their code.
  expect(plain.map(({ productBusinessId }) => productBusinessId)).toEqual(['b', 'z', 'c'])
  expect(plain[0]).not.toHaveProperty('partnerDocumentKeys')
  // This SKU did have document keys going in, so their absence shows that they were taken off.
  expect(plain[0]?.skus[0]).not.toHaveProperty('documentKeys')
})
