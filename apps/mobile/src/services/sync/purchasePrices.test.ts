/** What goods cost after two devices have bought, voided or removed them. */

import { beforeEach, expect, it } from 'vitest'
import { createEventStore } from '../../bookkeeping/eventStore'
import { createPurchaseOrderService } from '../../bookkeeping/services/purchaseOrder'
import type { CartItem } from '../../cart/line'
import { writeLineDealPrice } from '../../cart/ui/stores/linePrices'
import { recordsOf } from '../../database/models'
import { latest } from '../../database/queries/versionedRows'
import { readDiscardedWork } from './discardedWork'
import { createGoods, pickGoods } from './orders/testGoods'
import { clerkOf } from './orders/testOrders'
import { removeProducts } from './orders/testShelf'
import { addFirstRecords, type TestDevice } from './testDevices'
import { a, b, bothSync, openTwoDevices, server, shop } from './testTwoDevices'

openTwoDevices()
// The goods are created on the first device once it has the shop's records, and both devices
// synchronise after that, so the second can pick X1 as well.
beforeEach(async () => {
  await addFirstRecords(server, shop, [shop.shopId])
  await a.sync()
  await createGoods(a.database, 'X1', { '红/M': 10 })
  await bothSync()
})

const purchasesOf = ({ database }: TestDevice) =>
  createPurchaseOrderService(createEventStore(database))

const pick = ({ database }: TestDevice) => pickGoods(database, 'purchase', 'X1', { '红/M': 1 })

/**
 * Does not synchronise, so that a test can let both devices buy before either hears of the other.
 * A line that was picked earlier can be passed in, which is how goods are bought that have since
 * left the shelf.
 */
async function buy(
  device: TestDevice,
  billNo: string,
  unitPrice: number,
  picked?: CartItem,
): Promise<void> {
  const { database } = device
  const [supplier] = await recordsOf(database, 'suppliers').query().fetch()
  const line = picked ?? (await pick(device))
  writeLineDealPrice(line, unitPrice)
  await purchasesOf(device).create({
    ...clerkOf(database),
    billNo,
    supplierId: supplier?.id ?? '',
    items: [line],
    purchasePricingConfig: { markupRatePercent: 50, tailDigit: null },
  })
}

/**
 * Unlike buying, this synchronises at once: the prices that are checked next are read on the first
 * device, whichever device has cancelled.
 */
async function cancel(device: TestDevice, billNo: string): Promise<void> {
  await purchasesOf(device).cancel({ ...clerkOf(device.database), billNo })
  await bothSync()
}

/** What the shirt costs, and what its supplier asks for it. */
async function prices(): Promise<readonly unknown[]> {
  // Read on the first device only. The costs of the SKUs come first, then the suppliers' prices
  // for the same product, so one SKU with one supplier gives two numbers.
  const skus = await latest(a.database, 'product_skus').fetch()
  const quotes = await latest(a.database, 'product_suppliers').fetch()
  const ofShirt = skus.filter(({ sku }) => sku.startsWith('X1'))
  const asked = quotes.filter((one) => one.productBusinessId === ofShirt[0]?.productBusinessId)
  return [...ofShirt.map(({ costPrice }) => costPrice), ...asked.map((one) => one.supplierPrice)]
}

// After 21, the devices buy apart for 25 and 28, and 28 holds on both counts. Cancelling PO2
// leaves 25, cancelling PO1 leaves 28, and with both gone the first purchase counts again. In the
// first row each device cancels what the other has bought, in the second its own.
it.each([
  [25, 'PO2', 'PO1'],
  [28, 'PO1', 'PO2'],
])(
  'goods that two devices have bought cost the %i of the purchase that stays',
  async (paid, first, second) => {
    await buy(a, 'PO0', 21)
    await bothSync()
    await buy(a, 'PO1', 25)
    await buy(b, 'PO2', 28)
    await bothSync()
    expect(await prices()).toEqual([28, 28])
    await cancel(a, first)
    expect(await prices()).toEqual([paid, paid])
    await cancel(b, second)
    expect(await prices()).toEqual([21, 21])
  },
)

// The line is picked while the goods are still on the shelf and used after their removal. The 30
// of the cancelled purchase must not come back, so 25 is expected. The list of discarded work must
// hold exactly one entry, about the return.
it('goods that were removed cost what was paid for them since, and no other device is blamed', async () => {
  await buy(a, 'PO1', 30)
  const line = { ...(await pick(a)), wasTraded: true }
  await removeProducts(a.database, [line.productBusinessId], [shop.shopId])
  await cancel(a, 'PO1')
  await buy(a, 'PO2', 25, line)
  await bothSync()
  expect(await prices()).toEqual([25, 25])
  expect(await readDiscardedWork(a.database)).toMatchObject([{ what: 'returned' }])
})
