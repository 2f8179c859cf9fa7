/*
 * Checks the movements read for one SKU: the same shirt is bought, sold and transferred through
 * the bookkeeping services, then read back under different viewing rights. The ids returned on
 * creation are compared with the route targets.
 */
import { expect, it } from 'vitest'
import { createEventStore } from '../../../bookkeeping/eventStore'
import { createInventoryService } from '../../../bookkeeping/services/inventory'
import { createPurchaseOrderService } from '../../../bookkeeping/services/purchaseOrder'
import { createSalesOrderService } from '../../../bookkeeping/services/salesOrder'
import {
  CUSTOMER,
  OTHER_SHOP_ID,
  openTestShop,
  RED,
  SHOP,
  SUPPLIER,
  shirtsOf,
} from '../../../bookkeeping/testShop'
import { readStockMovements } from './readMovements'

it('tells whose goods came and went, and leads to the document; the sales of others stay unnamed', async () => {
  const database = await openTestShop()
  const store = createEventStore(database)
  const bought = { ...SHOP, supplierId: SUPPLIER.id, billNo: 'PO-1' }
  const sold = { ...SHOP, customerId: CUSTOMER.id, billNo: 'SO-1' }
  await createPurchaseOrderService(store).create({
    ...bought,
    items: [shirtsOf('purchase', { '红/M': 3 }, 20)],
  })
  const { id: orderId } = await createSalesOrderService(store).create({
    ...sold,
    items: [shirtsOf('sales', { '红/M': 2 }, 50)],
  })
  const { id: transferId } = await createInventoryService(store).createInventoryTransfer({
    ...SHOP,
    billNo: 'TRF-1',
    targetShopId: OTHER_SHOP_ID,
    items: [shirtsOf('inventoryTransfer', { '红/M': 1 }, 50)],
  })
  const { tenantId, shopId } = SHOP
  const read = async (soldBy: string | undefined, namesSuppliers = true) => {
    const sku = { tenantId, shopId, skuBusinessId: RED, soldBy, namesSuppliers }
    const items = await readStockMovements(database, sku)
    // Keyed by type, which works only while each type occurs once for this SKU; a second sale
    // would replace the first.
    return new Map(items.map((item) => [item.movement.type, item]))
  }
  const all = await read(undefined)
  // This movement comes with the opened test shop, not from the steps above.
  expect(all.get('init')).toMatchObject({ movement: { quantity: 10 } })
  expect(all.get('init')?.target).toBeUndefined()
  expect(all.get('purchase')).toMatchObject({ movement: { quantity: 3 }, partnerName: '广州制衣' })
  // Goods that leave count as negative: two sold give -2.
  expect(all.get('sale')).toMatchObject({
    movement: { quantity: -2 },
    partnerName: '王姐',
    target: ['SalesOrderDetail', { orderId }],
  })
  expect(all.get('transfer_out')?.target).toEqual(['InventoryTransferDetail', { transferId }])
  // Withholding supplier names takes the name from the purchase.
  expect((await read(undefined, false)).get('purchase')?.partnerName).toBeUndefined()
  // For another seller the sale keeps its quantity but loses both name and target.
  expect((await read('somebody else')).get('sale')).toEqual({ movement: all.get('sale')?.movement })
})
