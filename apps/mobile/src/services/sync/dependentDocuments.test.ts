/** Documents that stand on one another are written without a network, and all sent at once. */

import { afterEach, expect, it } from 'vitest'
import { createEventStore } from '../../bookkeeping/eventStore'
import { createMoneyFlowService } from '../../bookkeeping/services/moneyFlow'
import { createSalesExchangeService } from '../../bookkeeping/services/salesExchange'
import { createSalesOrderService } from '../../bookkeeping/services/salesOrder'
import type { CartScene } from '../../cart/scenes'
import { readDiscardedWork } from './discardedWork'
import { clerkOf, settleOrders, voidOrder } from './orders/testOrders'
import { headOf } from './orders/testVersions'
import { owed, stock } from './testOutcome'
import { a, b, bothSync, openTwoDevices, sellBeforeEach, shop } from './testTwoDevices'

openTwoDevices()
sellBeforeEach()

afterEach(async () => {
  const written = [await stock(b), await owed(b)]
  await bothSync()
  expect([await stock(a), await owed(a)]).toEqual(written)
  expect(await readDiscardedWork(b.database)).toEqual([])
})

const linesOf = (scene: CartScene, quantity: number) => [
  {
    id: 'line',
    scene,
    productBusinessId: shop.goods.productBusinessId,
    skuBusinessId: shop.goods.skuBusinessId,
    productCode: 'A1',
    specMode: 'single' as const,
    quantity,
    unitPrice: 50,
  },
]

const pay = (billNo: string, orders: readonly string[]) => settleOrders(b.database, billNo, orders)

async function sell(billNo: string, originalOrderId?: string): Promise<void> {
  await createSalesOrderService(createEventStore(b.database)).create({
    ...clerkOf(b.database),
    billNo,
    originalOrderId,
    customerId: shop.goods.customerId,
    items: linesOf('sales', 2),
  })
}

async function reopen(voided: string, billNo: string): Promise<void> {
  const { id } = await headOf(b.database, voided)
  const sales = createSalesOrderService(createEventStore(b.database))
  const { order } = await sales.getPrefillData(id)
  await voidOrder(b.database, voided)
  await sell(billNo, order.id)
}

it('a sale is written anew twice, and receipts tie all of that together', async () => {
  await sell('SO2')
  await pay('RC1', ['SO1', 'SO2'])
  await reopen('SO1', 'SO3')
  await reopen('SO3', 'SO4')
  await pay('RC2', ['SO4', 'SO2'])
})

it('an older sale is paid along with the one that takes the place of a later one', async () => {
  await sell('SO2')
  await b.sync()
  await pay('RC1', ['SO2'])
  await b.sync()
  await reopen('SO2', 'SO3')
  await pay('RC2', ['SO1', 'SO3'])
})

it('two sales are written anew, each paid along with what the void of the other one is tied to', async () => {
  for (const billNo of ['SO2', 'SO5', 'SO6']) await sell(billNo)
  await b.sync()
  // What the user had before them when they began; the sales have been paid for since.
  const [first, second] = [await headOf(b.database, 'SO1'), await headOf(b.database, 'SO2')]
  await pay('RC1', ['SO1', 'SO2'])
  await b.sync()
  await pay('RC2', ['SO1', 'SO5'])
  await pay('RC3', ['SO2', 'SO6'])
  await voidOrder(b.database, 'SO1')
  await voidOrder(b.database, 'SO2')
  await sell('SO3', first.id)
  await sell('SO4', second.id)
  await pay('RC4', ['SO4', 'SO5'])
  await pay('RC5', ['SO3', 'SO6'])
})

it.each([
  'a sale is voided after its exchange',
  'a sale is voided after its exchange, and a receipt ties both together',
])('%s', async (name) => {
  const store = createEventStore(b.database)
  const exchanges = createSalesExchangeService(store)
  const clerk = clerkOf(b.database)
  const { id: originalOrderId } = await headOf(b.database, 'SO1')
  const { customerId } = shop.goods
  const { id: exchangeId } = await exchanges.create({
    ...clerk,
    billNo: 'EX1',
    originalOrderId,
    customerId,
    returnItems: linesOf('salesExchangeReturn', 1),
    exchangeItems: linesOf('salesExchangeOut', 3),
  })
  await b.sync()
  if (name.includes('receipt')) {
    const orders = [
      { orderId: originalOrderId, billNo: 'SO1', unpaidAmount: 10 },
      {
        orderId: exchangeId,
        billNo: 'EX1',
        unpaidAmount: 10,
        documentType: 'sales_exchange' as const,
      },
    ]
    const receipt = { ...clerk, billNo: 'RC1', customerId, amount: 20, orders }
    await createMoneyFlowService(store).createReceipt(receipt)
  }
  await exchanges.cancel({ ...clerk, billNo: 'EX1' })
  await voidOrder(b.database, 'SO1')
})
