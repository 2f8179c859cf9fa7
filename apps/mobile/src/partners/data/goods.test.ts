import { expect, it } from 'vitest'
import { createEventStore } from '../../documents/write/eventStore'
import { createPurchaseOrderService } from '../../documents/write/services/purchaseOrder'
import { createPurchaseReturnService } from '../../documents/write/services/purchaseReturn'
import { createSalesExchangeService } from '../../documents/write/services/salesExchange'
import { createSalesOrderService } from '../../documents/write/services/salesOrder'
import {
  CUSTOMER,
  openTestShop,
  SHIRT,
  SHOP,
  SUPPLIER,
  shirtsOf,
} from '../../documents/write/testShop'
import { daysBetween } from '../../ui/calendar/datePresets'
import { readPartnerGoods } from './goods'

const { tenantId, shopId } = SHOP
const range = daysBetween(new Date(), new Date())
const shirt = { productBusinessId: SHIRT, productCode: 'A1', categoryName: undefined }

it('adds up what a customer bought and brought back, of all users or of one', async () => {
  const database = await openTestShop()
  const store = createEventStore(database)
  const customer = { ...SHOP, customerId: CUSTOMER.id }
  const items = [shirtsOf('sales', { '红/M': 2, '蓝/M': 1 }, 50)]
  const sale = { ...customer, items, discountAmount: 10 }
  await createSalesOrderService(store).create({ ...sale, billNo: 'SO-1' })
  await createSalesOrderService(store).create({ ...sale, billNo: 'SO-2' })
  await createSalesOrderService(store).cancel({ ...SHOP, billNo: 'SO-2' })
  const returnItems = [shirtsOf('salesExchangeReturn', { '红/M': 1 }, 50)]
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
  expect(products).toEqual([{ ...shirt, quantity: 2, amount: 90, documentCount: 2, billNos }])
  const colleague = { ...account, range, soldBy: 'somebody else' }
  expect((await readPartnerGoods(database, colleague)).products).toEqual([])
})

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
