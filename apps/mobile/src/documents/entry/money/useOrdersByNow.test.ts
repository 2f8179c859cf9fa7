/*
 * Runs useOrdersByNow against a test database with the real bookkeeping services, once for sales
 * orders and receipts, once for purchase orders and payments. It creates three bills, pays across
 * two of them and voids the third, waiting after each step until the hook reports the new open
 * amounts. The chosen list itself never changes, so each difference comes from the database.
 */
import type { Database } from '@nozbe/watermelondb'
import { it, vi } from 'vitest'
import { createEventStore } from '../../../bookkeeping/eventStore'
import { createMoneyFlowService } from '../../../bookkeeping/services/moneyFlow'
import { createPurchaseOrderService } from '../../../bookkeeping/services/purchaseOrder'
import { createSalesOrderService } from '../../../bookkeeping/services/salesOrder'
import { CUSTOMER, openTestShop, SHOP, SUPPLIER, shirtsOf } from '../../../bookkeeping/testShop'
import { openTestScreen } from '../../../platform/testScreen'
import type { OpenOrder } from './settlingForm'
import { useOrdersByNow } from './useOrdersByNow'

/**
 * Vitest lifts vi.mock above the imports, so what its factory uses must be lifted too. The
 * database is filled in later, and useDatabase reads it at each call.
 */
const device = vi.hoisted(() => ({ database: undefined as Database | undefined }))
vi.mock('../../../database/DatabaseProvider', () => ({ useDatabase: () => device.database }))
vi.mock('../../../services/session/useSessionShop', () => ({ useSessionShop: () => SHOP }))

it.each(['customer', 'supplier'] as const)(
  'the chosen orders of a %s lack no more what is paid or voided meanwhile',
  async (partnerType) => {
    const database = await openTestShop()
    device.database = database
    const store = createEventStore(database)
    const money = createMoneyFlowService(store)
    // Carries both partner ids, so the same fields serve either direction.
    const bill = { ...SHOP, customerId: CUSTOMER.id, supplierId: SUPPLIER.id }
    const { orders, pay } = {
      customer: { orders: createSalesOrderService(store), pay: money.createReceipt },
      supplier: { orders: createPurchaseOrderService(store), pay: money.createPayment },
    }[partnerType]
    const chosen: OpenOrder[] = []
    for (const billNo of ['1', '2', '3']) {
      // Two pieces at 50 make the 100 that each chosen order states as unpaid.
      const items = [shirtsOf(partnerType === 'customer' ? 'sales' : 'purchase', { '红/M': 2 }, 50)]
      const { id } = await orders.create({ ...bill, billNo, items })
      chosen.push({ id, billNo, billDate: '', unpaidAmount: 100 })
    }
    const screen = openTestScreen(() => useOrdersByNow(partnerType, chosen))
    // Compares the amounts as joined text, such as "0,50,100", so their order counts as well.
    const expectOpen = (...amounts: readonly number[]) =>
      screen.until((byNow) => String(byNow.map((one) => one.unpaidAmount)) === String(amounts))
    await expectOpen(100, 100, 100)
    const toPay = chosen.slice(0, 2).map(({ id, ...order }) => ({ ...order, orderId: id }))
    // The 150 settles the first bill's 100 and leaves 50 for the second, which then lacks 50. The
    // third isn't part of the payment and keeps its 100.
    await pay({ ...bill, billNo: 'M-1', amount: 150, paymentMethod: 'cash', orders: toPay })
    await expectOpen(0, 50, 100)
    // A voided bill has nothing left to pay, although it is still among the chosen ones.
    await orders.cancel({ ...SHOP, billNo: '3' })
    await expectOpen(0, 50, 0)
  },
)
