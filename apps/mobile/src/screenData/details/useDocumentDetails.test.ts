/*
 * Runs the detail hooks against a test database while the action hooks write to it, so that each
 * test covers the path from a write to what an open screen shows. Every test starts with a new
 * shop, and only the surroundings are mocked: the database provider, alerts, permissions and the
 * signed-in user. A test opens a screen, writes something, then waits with until for the state
 * that has to follow. The waiting matters, because the hooks get their data from live queries and
 * not from the actions' results.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, expect, it, vi } from 'vitest'
import { registerDocumentServices } from '../../bookkeeping/services/register'
import {
  CUSTOMER,
  figuresOf,
  openTestShop,
  SHOP,
  SUPPLIER,
  shirtsOf,
} from '../../bookkeeping/testShop'
import { recordsOf } from '../../database/models'
import { findLatestHeaderByBillNo } from '../../database/queries/versionedRows'
import { storeRows } from '../../database/testDatabase'
import { openTestScreen } from '../../platform/testScreen'
import { setCachedIsOffline } from '../../services/offline/offlineFlag'
import { useExpenseActions, useReceiptActions } from '../actions/useMoneyActions'
import { usePurchaseOrderActions, useSalesOrderActions } from '../actions/useOrderActions'
import { useSalesExchangeActions } from '../actions/useReturnActions'
import { usePurchaseOrder, useSalesExchangeDetails, useSalesOrder } from './useDocumentDetails'

/**
 * Vitest moves vi.mock above the imports, so its factories can only use variables that were
 * hoisted too. The database sits in an object because beforeEach replaces it for each test.
 */
const device = vi.hoisted(() => ({ database: undefined as Database | undefined }))
vi.mock('../../database/DatabaseProvider', () => ({ useDatabase: () => device.database }))
// An alert during any of these tests makes it fail.
vi.mock('../../platform/alert', () => ({ showAlert: () => expect.fail('nobody needs to know') }))
vi.mock('../../services/rights/rights', () => ({
  usePermissionCheck: () => ({ permissions: SHOP.permissions }),
}))
// Stands in for the store by applying the selector to a fixed state. The user's id is the
// operatedBy of the shop, so both ways of naming the writer agree.
vi.mock('../../services/session/authState', () => {
  const user = { ...SHOP, id: SHOP.operatedBy }
  return { useAuthStore: (read: (state: object) => unknown) => read({ user }) }
})

let database: Database
beforeEach(async () => {
  database = await openTestShop()
  device.database = database
  registerDocumentServices(database)
})

/**
 * Any state will do, as the actions are there from the first render.
 */
const actionsOf = <Actions>(useActions: () => Actions) =>
  openTestScreen(useActions).until(() => true)

/**
 * Two red and one blue at 50 each: 150 in all, on two lines.
 */
const sale = {
  ...SHOP,
  customerId: CUSTOMER.id,
  items: [shirtsOf('sales', { '红/M': 2, '蓝/M': 1 }, 50)],
}

// The screen keeps the id of the first version throughout, while payment and voiding add header
// rows with other ids. It can follow them because observeDocumentById goes from the id to the bill
// number.
it('follows a sale from the id it was written with: paid, then voided, with all its lines', async () => {
  const { createSaleOrder, cancelOrder } = await actionsOf(useSalesOrderActions)
  const { id, billNo } = await createSaleOrder(sale)
  expect(billNo).toMatch(/^SO-/)
  const screen = openTestScreen(() => useSalesOrder(id))
  const written = await screen.until(({ loading }) => !loading)
  expect(written.order).toMatchObject({ id, finalAmount: 150, paidAmount: 0 })

  const orders = [{ orderId: id, billNo, unpaidAmount: 150 }]
  const { createReceipt } = await actionsOf(useReceiptActions)
  await createReceipt({ ...SHOP, customerId: CUSTOMER.id, billNo: 'REC-1', amount: 150, orders })
  const paid = await screen.until(({ order }) => order?.paidAmount === 150)
  expect(paid.details.map(({ quantity }) => quantity)).toEqual([2, 1])

  await cancelOrder(billNo, '开错了')
  const voided = await screen.until(({ order }) => order?.status === 'cancelled')
  expect(voided).toMatchObject({ order: { cancelledReason: '开错了' }, loading: false })
  expect(voided.details).toHaveLength(2)

  // A screen opened afterwards with the old id has to show the same as the one that was open all
  // along. Each screen has its own retry function, so that one is evened out before comparing.
  const reopened = await openTestScreen(() => useSalesOrder(id)).until(({ loading }) => !loading)
  expect({ ...reopened, retry: voided.retry }).toEqual(voided)
})

it('stays with a sale whose version gives way to that of another device', async () => {
  const { createSaleOrder } = await actionsOf(useSalesOrderActions)
  const { id: orderId, billNo } = await createSaleOrder(sale)
  const { createReceipt } = await actionsOf(useReceiptActions)
  const orders = [{ orderId, billNo, unpaidAmount: 150 }]
  await createReceipt({ ...SHOP, customerId: CUSTOMER.id, billNo: 'REC-1', amount: 150, orders })
  // The receipt has added a version, so this row has another id than the order was created with.
  const paid = await findLatestHeaderByBillNo(database, 'sales_orders', { ...SHOP, billNo })
  if (!paid) throw new Error('Nothing was sold')
  const screen = openTestScreen(() => useSalesOrder(paid.id))
  await screen.until(({ order }) => order?.paidAmount === 150)
  // The same bill number under a new id and with 90 paid instead of 150, marked as synced as if it
  // came from the server.
  const raw = { ...paid._raw, _status: 'synced', id: 'elsewhere', paid_amount: 90 } as const
  // For a moment no row has the id that the screen was opened with. It has to hold on to the bill
  // number it learnt before, or it would never find the row stored next.
  await database.write(() => paid.destroyPermanently())
  await storeRows(database, { sales_orders: [raw] })
  await screen.until(({ order }) => order?.paidAmount === 90)
})

it('shows nothing for a document that isn’t there, and it as soon as it arrives', async () => {
  const billNo = 'EX-1'
  const screen = openTestScreen(() => useSalesExchangeDetails(billNo))
  const missing = await screen.until(({ loading }) => !loading)
  // A document that isn't there ends the loading without an error; the query stays open for it.
  expect(missing).toMatchObject({ exchange: undefined, returnDetails: [], error: undefined })

  const { createSaleOrder } = await actionsOf(useSalesOrderActions)
  const order = await createSaleOrder(sale)
  const { createSalesExchange } = await actionsOf(useSalesExchangeActions)
  await createSalesExchange({
    ...SHOP,
    billNo,
    customerId: CUSTOMER.id,
    originalOrderId: order.id,
    returnItems: [shirtsOf('salesExchangeReturn', { '红/M': 1 }, 50)],
    exchangeItems: [],
  })
  // This number comes from a second query, which can start only once the exchange's header has
  // been read.
  const shown = await screen.until(({ originalOrderBillNo }) => originalOrderBillNo !== undefined)
  expect(shown.originalOrderBillNo).toBe(order.billNo)
  expect([shown.returnDetails.length, shown.outDetails.length]).toEqual([1, 0])

  const sold = openTestScreen(() => useSalesOrder(order.id))
  await sold.until(({ exchangeBillNos }) => exchangeBillNos[0] === billNo)
  const { cancelSalesExchange } = await actionsOf(useSalesExchangeActions)
  await cancelSalesExchange({ ...SHOP, billNo, reason: '没有退' })
  // The list of a sale leaves out voided exchanges, so it is empty again.
  await sold.until(({ exchangeBillNos }) => exchangeBillNos.length === 0)
})

it('names the purchase that was written in place of a voided one', async () => {
  const { createPurchaseOrder, cancelOrder } = await actionsOf(usePurchaseOrderActions)
  const purchase = {
    ...SHOP,
    supplierId: SUPPLIER.id,
    items: [shirtsOf('purchase', { '红/M': 1 }, 20)],
  }
  const { id, billNo } = await createPurchaseOrder(purchase)
  const screen = openTestScreen(() => usePurchaseOrder(id))
  await cancelOrder(billNo, '重开')
  const { order } = await screen.until((shown) => shown.order?.status === 'cancelled')
  // Refers to the id of the cancelled version that the screen shows, not to that of the first one,
  // since the hook looks up successors by the shown id.
  const again = await createPurchaseOrder({ ...purchase, originalOrderId: order?.id })
  const { recreatedOrders } = await screen.until((shown) => shown.recreatedOrders.length > 0)
  expect(recreatedOrders.map((each) => each.billNo)).toEqual([again.billNo])
})

it('lets nothing but sales be written without a network', async () => {
  const { createSaleOrder } = await actionsOf(useSalesOrderActions)
  const { createExpense } = await actionsOf(useExpenseActions)
  const { tenantId, shopId, operatedBy } = SHOP
  const rent = { tenantId, shopId, operatedBy, expenseType: '房租', amount: 100 }
  // Switches the cached flag that the offline check goes by. It stays set until it is switched
  // back below, and the second attempt at the expense depends on that.
  setCachedIsOffline(true)
  await expect(createExpense(rent)).rejects.toThrow('离线')
  await createSaleOrder(sale)
  setCachedIsOffline(false)
  await createExpense(rent)
  // Cash shows a single expense of 100: the refused attempt left nothing behind. The sale is
  // unpaid, so it changes the stock but not the cash.
  expect(await figuresOf(database)).toMatchObject({ red: 8, cash: -100 })
  const [expense] = await recordsOf(database, 'expenses').query().fetch()
  expect(expense?.billNo).toMatch(/^FY-/)
})
