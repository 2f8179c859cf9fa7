/*
 * Checks what was traded with a customer or supplier: the sums, the goods by product, and the list
 * of newest documents. Most tests book through the real services into a test shop and then read
 * back, so bookkeeping and reading have to agree; the one about cents stores its rows directly to
 * control their order. The range is today, which is when all of it is booked.
 */
import { expect, it } from 'vitest'
import { createEventStore } from '../../bookkeeping/eventStore'
import { createPurchaseOrderService } from '../../bookkeeping/services/purchaseOrder'
import { createPurchaseReturnService } from '../../bookkeeping/services/purchaseReturn'
import { createSalesExchangeService } from '../../bookkeeping/services/salesExchange'
import { createSalesOrderService } from '../../bookkeeping/services/salesOrder'
import { CUSTOMER, openTestShop, SHIRT, SHOP, SUPPLIER, shirtsOf } from '../../bookkeeping/testShop'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import { daysBetween } from '../../ui/calendar/datePresets'
import { readPartnerGoods, readRecentGoodsDocuments } from './goods'
import { buildGoodsDocuments } from './goodsDocuments'
import { readPartnerStatement } from './statement'

const { tenantId, shopId } = SHOP
const range = daysBetween(new Date(), new Date())
/**
 * What the expected products have in common; each test adds its own quantity, amount and bills.
 */
const shirt = { productBusinessId: SHIRT, productCode: 'A1', categoryName: undefined }

// The sale is 3 pieces at 50, so 150, less a discount of 10; one piece comes back for 50. That
// leaves 150 - 50 - 10 = 90 and 3 - 1 = 2 pieces.
it('adds up what a customer bought and brought back, of all users or of one', async () => {
  const database = await openTestShop()
  const store = createEventStore(database)
  const customer = { ...SHOP, customerId: CUSTOMER.id }
  const items = [shirtsOf('sales', { '红/M': 2, '蓝/M': 1 }, 50)]
  const sale = { ...customer, items, discountAmount: 10 }
  await createSalesOrderService(store).create({ ...sale, billNo: 'SO-1' })
  await createSalesOrderService(store).create({ ...sale, billNo: 'SO-2' })
  // The second sale equals the first but is cancelled, so it may show neither in the sums nor
  // among the bills. Were it counted, the primary amount would be 300.
  await createSalesOrderService(store).cancel({ ...SHOP, billNo: 'SO-2' })
  const returnItems = [shirtsOf('salesExchangeReturn', { '红/M': 1 }, 50)]
  // An exchange in which nothing goes out is a plain return.
  const back = { ...customer, billNo: 'EX-1', returnItems, exchangeItems: [] }
  await createSalesExchangeService(store).create({ ...back, paidAmount: 0 })

  const account = { tenantId, shopId, partnerType: 'customer', partnerId: CUSTOMER.id } as const
  const { summary, products } = await readPartnerGoods(database, { ...account, range })
  expect(summary).toMatchObject({
    primaryAmount: 150,
    returnAmount: 50,
    discountAmount: 10,
    netAmount: 90,
    netQuantity: 2,
  })
  const billNos = new Set(['SO-1', 'EX-1'])
  // The product bears the discount as well: its amount is 90, not 100. The return counts as a
  // document of its own, hence two.
  expect(products).toEqual([{ ...shirt, quantity: 2, amount: 90, documentCount: 2, billNos }])
  // Nothing was booked by this user, so the same account in the same range has no products.
  const colleague = { ...account, range, soldBy: 'somebody else' }
  expect((await readPartnerGoods(database, colleague)).products).toEqual([])
})

// Five pieces at 20 make 100, and one sent back takes off 20: 4 pieces and 80 remain. The return's
// bill is counted beside the purchase's.
it('adds up what a supplier delivered and got back', async () => {
  const database = await openTestShop()
  const store = createEventStore(database)
  const supplier = { ...SHOP, supplierId: SUPPLIER.id }
  const bought = [shirtsOf('purchase', { '红/M': 5 }, 20)]
  const returned = [shirtsOf('purchaseReturn', { '红/M': 1 }, 20)]
  await createPurchaseOrderService(store).create({ ...supplier, billNo: 'PO-1', items: bought })
  await createPurchaseReturnService(store).createPurchaseReturn({
    ...supplier,
    billNo: 'PR-1',
    items: returned,
  })
  const account = { tenantId, shopId, partnerType: 'supplier', partnerId: SUPPLIER.id } as const
  const { summary, products } = await readPartnerGoods(database, { ...account, range })
  expect(summary).toMatchObject({ primaryAmount: 100, returnAmount: 20, netAmount: 80 })
  const billNos = new Set(['PO-1', 'PR-1'])
  expect(products).toEqual([{ ...shirt, quantity: 4, amount: 80, documentCount: 2, billNos }])
})

// A discount of one cent can't be split over two lines of equal amount, so one of them has to bear
// it whole. It must be the line with the lowest sort_order, or the amounts would change with the
// order in which rows were stored.
it.each([
  ['customer', 'sales_orders', 'sales_order_details'],
  ['supplier', 'purchase_orders', 'purchase_order_details'],
] as const)(
  "gives the first product of a %s's document the cent of its discount, in whatever order lines arrived",
  async (partnerType, table, lineTable) => {
    const database = await openTestDatabase()
    const live = { tenant_id: tenantId, shop_id: shopId, is_latest: true, bill_no: 'B-1' }
    // Carries both ids, so that the same row serves the customer's table and the supplier's.
    const partner = { customer_id: 'li', supplier_id: 'li', bill_date: Date.now() }
    const money = { total_amount: 2, discount_amount: 0.01, final_amount: 1.99 }
    const line = (product: string, place: number) => {
      return { ...live, product_business_id: product, sort_order: place, quantity: 1, amount: 1 }
    }
    await storeRows(database, {
      [table]: [{ ...live, ...partner, ...money }],
      [lineTable]: [line('second', 2), line('first', 1)],
    })
    const account = { tenantId, shopId, partnerType, partnerId: 'li', range }
    const { products } = await readPartnerGoods(database, account)
    // Together 1 + 0.99 = 1.99, the final amount of the document.
    expect(products.map((row) => [row.productBusinessId, row.amount])).toEqual([
      ['second', 1],
      ['first', 0.99],
    ])
  },
)

// Four sales less the cancelled one, and an exchange, make four documents.
it('names the newest documents as the account does, and counts all of them', async () => {
  const database = await openTestShop()
  const store = createEventStore(database)
  const customer = { ...SHOP, customerId: CUSTOMER.id }
  const sales = createSalesOrderService(store)
  const items = [shirtsOf('sales', { '红/M': 1 }, 50)]
  for (const billNo of ['SO-1', 'SO-2', 'SO-3', 'SO-4']) {
    await sales.create({ ...customer, items, billNo })
  }
  await sales.cancel({ ...SHOP, billNo: 'SO-4' })
  const returnItems = [shirtsOf('salesExchangeReturn', { '红/M': 1 }, 50)]
  const back = { ...customer, billNo: 'EX-1', returnItems, exchangeItems: [], paidAmount: 0 }
  await createSalesExchangeService(store).create(back)

  const account = { tenantId, shopId, partnerType: 'customer', partnerId: CUSTOMER.id } as const
  const request = { ...account, range }
  // The expected documents are built from the account statement itself, so the short list can't
  // differ from it in naming or order. The next check fixes that order by hand, newest first.
  const all = buildGoodsDocuments((await readPartnerStatement(database, request)).items)
  expect(all.map(({ billNo }) => billNo)).toEqual(['EX-1', 'SO-3', 'SO-2', 'SO-1'])
  // The limit of 2 cuts the list but not the count, which stays at 4.
  const newest = { count: 4, documents: all.slice(0, 2) }
  expect(await readRecentGoodsDocuments(database, request, 2)).toEqual(newest)
  // The user narrows the count as well as the list.
  const colleague = { ...request, soldBy: 'somebody else' }
  const none = { count: 0, documents: [] }
  expect(await readRecentGoodsDocuments(database, colleague, 2)).toEqual(none)
})
