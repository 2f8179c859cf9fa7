/*
 * Runs the queries behind the void dialog against a test database that the bookkeeping services
 * fill, so that lines, movements and document states come about as the services write them. Each
 * test books documents in a telling order, reads the names, and often cancels or adds something to
 * see the answer change. The order of the calls matters: several queries only look at what came
 * after the document. Both shirts, 红/M and 蓝/M, start with 10 pieces in the shop, on which the
 * expected stock figures rest.
 */
import { generateId } from '@corvane/shared/catalog'
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, expect, it } from 'vitest'
import { createEventStore } from '../../../bookkeeping/eventStore'
import { createInventoryService } from '../../../bookkeeping/services/inventory'
import { createPurchaseOrderService } from '../../../bookkeeping/services/purchaseOrder'
import { createPurchaseReturnService } from '../../../bookkeeping/services/purchaseReturn'
import { createSalesExchangeService } from '../../../bookkeeping/services/salesExchange'
import { createSalesOrderService } from '../../../bookkeeping/services/salesOrder'
import {
  CUSTOMER,
  OTHER_SHOP_ID,
  openTestShop,
  SHOP,
  SUPPLIER,
  shirtsOf,
} from '../../../bookkeeping/testShop'
import { recordsOf } from '../../../database/models'
import { storeBatch } from '../../../database/objectLayer/ownBatches'
import { storeRows } from '../../../database/testDatabase'
import {
  readCountedGoods,
  readMissingGoods,
  readRecountedGoods,
  readReturnsSince,
  readUnknownGoods,
} from './goodsOfVoid'

let database: Database
// A new shop for each test lets the bill numbers be used again and brings the stock back to its
// start.
beforeEach(async () => {
  database = await openTestShop()
})

const bill = (billNo: string) => ({ ...SHOP, billNo })

it('names the returns of a purchase that is to be voided', async () => {
  const store = createEventStore(database)
  const returns = createPurchaseReturnService(store)
  const supplier = { supplierId: SUPPLIER.id, items: [shirtsOf('purchase', { '红/M': 5 }, 20)] }
  // `items` stands after the spread of `supplier`, so it replaces the purchased goods with the
  // returned ones.
  const sendBack = (billNo: string, colour: string) => {
    const items = [shirtsOf('purchaseReturn', { [`${colour}/M`]: 3 }, 20)]
    return returns.createPurchaseReturn({ ...bill(billNo), ...supplier, items })
  }
  // In the morning of the same day, so of other goods.
  await sendBack('PR-0', '红')
  await createPurchaseOrderService(store).create({ ...bill('PO-1'), ...supplier, paidAmount: 0 })
  await sendBack('PR-1', '红')
  await sendBack('PR-2', '蓝')
  // PR-0 is older than the purchase, and PR-2 holds only blue shirts, which PO-1 never had.
  expect(await readReturnsSince(database, bill('PO-1'))).toEqual(['PR-1'])
  // A cancelled return is no longer in force, so its goods can't leave the books twice.
  await returns.cancelPurchaseReturn(bill('PR-1'))
  expect(await readReturnsSince(database, bill('PO-1'))).toEqual([])
})

it('names what the customer has brought back without naming the sale that is to be voided', async () => {
  const store = createEventStore(database)
  const customer = { customerId: CUSTOMER.id, paidAmount: 0 }
  const items = [shirtsOf('sales', { '红/M': 2 }, 50)]
  const { id } = await createSalesOrderService(store).create({
    ...bill('SO-1'),
    ...customer,
    items,
  })
  // An exchange that gives nothing out is a plain return. `more` is spread last, so it can add the
  // sale's id or replace the customer.
  const bringBack = (billNo: string, colour: string, more = {}) => {
    const returnItems = [shirtsOf('salesExchangeReturn', { [`${colour}/M`]: 1 }, 50)]
    const exchange = { ...bill(billNo), ...customer, returnItems, exchangeItems: [] }
    return createSalesExchangeService(store).create({ ...exchange, ...more })
  }
  await bringBack('EX-1', '红')
  await bringBack('EX-2', '蓝')
  await bringBack('EX-3', '红', { originalOrderId: id })
  const other = { id: generateId(), tenant_id: SHOP.tenantId, name: '李姐' }
  await storeRows(database, { customers: [other] })
  await bringBack('EX-4', '红', { customerId: other.id })
  // EX-2 has another colour, EX-3 names its sale, and EX-4 is from another customer. Only EX-1
  // leaves open where its goods came from.
  expect(await readReturnsSince(database, bill('SO-1'))).toEqual(['EX-1'])
})

it('names goods that this device has never had, and no others', async () => {
  const sales = createSalesOrderService(createEventStore(database))
  const items = [shirtsOf('sales', { '红/M': 2 }, 50)]
  await sales.create({ ...bill('SO-1'), customerId: CUSTOMER.id, items })
  expect(await readUnknownGoods(database, bill('SO-1'))).toEqual([])
  const goods = await recordsOf(database, 'products').query().fetch()
  // Destroying the product rows for good leaves the device as if it had never had them. The lines
  // of the sale remain, and the name is still made from those.
  const gone = goods.map((product) => product.prepareDestroyPermanently())
  await database.write(() => storeBatch(database, gone))
  expect(await readUnknownGoods(database, bill('SO-1'))).toEqual(['A1 [红 M]'])
})

it('names goods that a void takes out of a shop which has sold them', async () => {
  const store = createEventStore(database)
  const items = [shirtsOf('purchase', { '红/M': 5, '蓝/M': 5 }, 20)]
  const supplierId = SUPPLIER.id
  await createPurchaseOrderService(store).create({ ...bill('PO-1'), supplierId, items })
  const missing = (canSeeStock = true) =>
    readMissingGoods(database, 'purchase_orders', bill('PO-1'), canSeeStock)
  // The shop has 15 of each colour; taking back 5 leaves 10, so nothing is short.
  expect(await missing()).toEqual([])
  const sold = [shirtsOf('sales', { '红/M': 11 }, 50)]
  const sale = { ...bill('SO-1'), customerId: CUSTOMER.id, items: sold }
  await createSalesOrderService(store).create(sale)
  // Red stands at 10 + 5 - 11 = 4, and the void would take 5, which gives -1. Blue has enough.
  // Users who may not see stock get the shortage without the number.
  expect([await missing(), await missing(false)]).toEqual([
    ['A1 [红 M] 库存4'],
    ['A1 [红 M] 库存不足'],
  ])

  const inventory = createInventoryService(store)
  // `shops` comes after `bill`, so a transfer can also start in the other shop.
  const carry = (billNo: string, from: string, to: string) => {
    const goods = [shirtsOf('inventoryTransfer', { '蓝/M': 2 }, 50)]
    const shops = { shopId: from, targetShopId: to }
    return inventory.createInventoryTransfer({ ...bill(billNo), ...shops, items: goods })
  }
  await carry('TRF-1', SHOP.shopId, OTHER_SHOP_ID)
  await carry('TRF-2', OTHER_SHOP_ID, SHOP.shopId)
  // The 2 blue shirts have already gone back, so undoing TRF-1 would take 2 from a shop with 0.
  // That shop is not the bill's own, so its name comes first.
  expect(await readMissingGoods(database, 'inventory_transfers', bill('TRF-1'), true)).toEqual([
    '南门店 A1 [蓝 M] 库存0',
  ])
})

it('names goods of a document that a stocktake in force has counted since, and where', async () => {
  const store = createEventStore(database)
  const inventory = createInventoryService(store)
  // `quantity` is what was found and `inventory` what the books said; `elsewhere` can move the
  // count to another shop.
  const count = (billNo: string, cells: Parameters<typeof shirtsOf>[1], elsewhere = {}) => {
    const items = [shirtsOf('inventoryCheck', cells, 20)]
    return inventory.createInventoryCheck({ ...bill(billNo), items, ...elsewhere })
  }
  const counted = (billNo: string) => readCountedGoods(database, bill(billNo))
  await count('IC-1', { '红/M': { quantity: 9, inventory: 10 } })
  const items = [shirtsOf('sales', { '红/M': 5, '蓝/M': 1 }, 50)]
  await createSalesOrderService(store).create({ ...bill('SO-1'), customerId: CUSTOMER.id, items })
  const goods = [shirtsOf('inventoryTransfer', { '红/M': 1, '蓝/M': 2 }, 50)]
  const carried = { ...bill('TRF-1'), targetShopId: OTHER_SHOP_ID, items: goods }
  await inventory.createInventoryTransfer(carried)
  // IC-1 did correct the red shirts, but before the sale, so it says nothing about the sale's
  // goods.
  expect(await counted('SO-1')).toEqual([])
  // A count that agrees with the books corrects nothing.
  await count('IC-4', {
    '红/M': { quantity: 3, inventory: 3 },
    '蓝/M': { quantity: 6, inventory: 7 },
  })
  // Blue stood at 10 - 1 - 2 = 7 and 6 were found; red agreed at 3.
  expect(await counted('SO-1')).toEqual(['A1 [蓝 M]'])
  // Takes the blue correction out of force, so the next expectations rest on IC-2 and IC-3 alone.
  await inventory.cancelInventoryCheck(bill('IC-4'))

  await count('IC-2', { '红/M': { quantity: 8, inventory: 3 } })
  await count('IC-3', { '蓝/M': { quantity: 1, inventory: 2 } }, { shopId: OTHER_SHOP_ID })
  // The sale moved blue only in its own shop, so the count in the other shop doesn't touch it.
  expect(await counted('SO-1')).toEqual(['A1 [红 M]'])
  // A transfer moves goods in two shops, so counts in both matter.
  expect(await counted('TRF-1')).toEqual(['A1 [红 M]', '南门店 A1 [蓝 M]'])
  await inventory.cancelInventoryCheck(bill('IC-2'))
  expect(await counted('SO-1')).toEqual([])
})

it('names goods that were counted again since', async () => {
  const inventory = createInventoryService(createEventStore(database))
  const count = (billNo: string, cells: Parameters<typeof shirtsOf>[1]) =>
    inventory.createInventoryCheck({
      ...bill(billNo),
      items: [shirtsOf('inventoryCheck', cells, 20)],
    })
  await count('IC-1', {
    '红/M': { quantity: 1, inventory: 10 },
    '蓝/M': { quantity: 9, inventory: 10 },
  })
  await count('IC-2', { '红/M': { quantity: 6, inventory: 1 } })
  // Blue was counted only once, so voiding IC-1 would still change its stock.
  expect(await readRecountedGoods(database, bill('IC-1'))).toEqual(['A1 [红 M]'])
  // Nothing was counted after IC-2; the earlier IC-1 must not be taken for a recount.
  expect(await readRecountedGoods(database, bill('IC-2'))).toEqual([])
})
