/*
 * Checks that the hooks behind an open void dialog notice money booked after they were first read.
 * A sale and a purchase are written, both hooks are mounted on one test screen and show nothing,
 * and then a receipt and a payment are entered through the bookkeeping services. The same screen
 * has to list both without being opened again.
 */
import type { Database } from '@nozbe/watermelondb'
import { expect, it, vi } from 'vitest'
import { createEventStore } from '../../../bookkeeping/eventStore'
import { createMoneyFlowService } from '../../../bookkeeping/services/moneyFlow'
import { createPurchaseOrderService } from '../../../bookkeeping/services/purchaseOrder'
import { createSalesOrderService } from '../../../bookkeeping/services/salesOrder'
import { CUSTOMER, openTestShop, SHOP, SUPPLIER, shirtsOf } from '../../../bookkeeping/testShop'
import { openTestScreen } from '../../../platform/testScreen'
import { useLaterSettlements } from './useLaterSettlements'
import { useSalesOrderVoidLinkedReceipts } from './useSalesOrderVoidLinkedReceipts'

/**
 * `vi.mock` is moved above the imports, so what its factories refer to has to be hoisted too. The
 * database is looked up when the hook runs, which is why the test must set it before it opens the
 * screen.
 */
const device = vi.hoisted(() => ({ database: undefined as Database | undefined }))
vi.mock('../../../database/DatabaseProvider', () => ({ useDatabase: () => device.database }))
vi.mock('../../../services/session/useSessionShop', () => ({ useSessionShop: () => SHOP }))
vi.mock('../../../services/rights/rights', () => ({ usePermissionCheck: () => SHOP }))

it('whoever is about to void a document sees the money that somebody else takes or pays for it', async () => {
  const database = await openTestShop()
  device.database = database
  const store = createEventStore(database)
  const { createReceipt, createPayment } = createMoneyFlowService(store)
  const bill = { ...SHOP, billNo: '1', customerId: CUSTOMER.id, supplierId: SUPPLIER.id }
  const goods = (scene: 'sales' | 'purchase') => [shirtsOf(scene, { '红/M': 2 }, 50)]
  const sale = await createSalesOrderService(store).create({ ...bill, items: goods('sales') })
  const purchases = createPurchaseOrderService(store)
  const purchase = await purchases.create({ ...bill, billNo: '2', items: goods('purchase') })
  const screen = openTestScreen(() => [
    useSalesOrderVoidLinkedReceipts({ visible: true, billNo: '1' }).context,
    useLaterSettlements({ table: 'purchase_orders', visible: true, billNo: '2' }),
  ])
  // Compares both hooks as one string, receipts before payments: 'REC-1,PAY-1'.
  const expectMoney = (...numbers: readonly string[]) =>
    screen.until((read) => {
      const listed = read.map((one) => one?.items.map(({ sourceBillNo }) => sourceBillNo).join())
      return listed.join() === numbers.join()
    })
  await expectMoney('', '')
  // Serves the sale and the purchase alike: each comes to 2 × 50 = 100 and is settled in full.
  const settle = ({ id: orderId, billNo }: typeof sale) => {
    return { amount: 100, orders: [{ orderId, billNo, unpaidAmount: 100 }] }
  }
  await createReceipt({ ...bill, billNo: 'REC-1', ...settle(sale) })
  await createPayment({ ...bill, billNo: 'PAY-1', ...settle(purchase) })
  expect(await expectMoney('REC-1', 'PAY-1')).toHaveLength(2)
})
