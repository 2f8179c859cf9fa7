/*
 * Runs the sales exchange copy against a real event store and reads the result from the handoff
 * queue, with navigation, error handling and alerts replaced by stubs. A sale and a return of part
 * of it are written first; the return is then copied once while it stands and once after it was
 * voided. Only the second copy may point back to the sale. The steps depend on each other and must
 * keep this order.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { createEventStore } from '../../../bookkeeping/eventStore'
import { createSalesExchangeService } from '../../../bookkeeping/services/salesExchange'
import { createSalesOrderService } from '../../../bookkeeping/services/salesOrder'
import { CUSTOMER, openTestShop, SHOP, shirtsOf } from '../../../bookkeeping/testShop'
import { useSalesExchangeHandoffStore } from '../../../handoff/stores'
import { openTestScreen } from '../../../platform/testScreen'
import { mobileContainer } from '../../../services/container'
import { useCopySalesExchange } from './useCopyDocument'

// One navigation object is shared by all renders, so the hook does not get a new one each time.
vi.mock('../../../ui/navigation/useMainNavigation', () => {
  const navigation = { navigate: vi.fn() }
  return { useMainNavigation: () => navigation }
})
vi.mock('../../../services/errors/useErrorHandler', () => ({ useErrorHandler: () => ({}) }))
vi.mock('../../../ui/alerts/presentCancellableAlertChoice', () => ({}))

/**
 * The store lives outside the test, so what is left in its queue is emptied afterwards.
 */
const { consumeAll } = useSalesExchangeHandoffStore.getState()
afterEach(() => void consumeAll())

it('goods that came back stay those of their sale when their return is voided and written anew', async () => {
  const store = createEventStore(await openTestShop())
  const sales = createSalesOrderService(store)
  const exchanges = createSalesExchangeService(store)
  // The hook resolves its services from the container when a copy runs, so they must be registered
  // before that.
  mobileContainer.register('SALES_ORDER_SERVICE', () => sales)
  mobileContainer.register('SALES_EXCHANGE_SERVICE', () => exchanges)
  const document = { ...SHOP, customerId: CUSTOMER.id }
  const sale = await sales.create({
    ...document,
    billNo: 'SO-1',
    items: [shirtsOf('sales', { '红/M': 2 }, 50)],
  })
  const back = await exchanges.create({
    ...document,
    billNo: 'EX-1',
    originalOrderId: sale.id,
    returnItems: [shirtsOf('salesExchangeReturn', { '红/M': 1 }, 50)],
    exchangeItems: [],
  })
  const screen = openTestScreen(() => useCopySalesExchange(back.id))
  const { copy, copyAndNavigate } = await screen.until(() => true)
  copy()
  // copy() returns nothing to await, so the test waits for the queue instead.
  await vi.waitFor(() => expect(useSalesExchangeHandoffStore.getState().queue).toHaveLength(1))
  // A plain copy of a return that still stands must not name the sale.
  expect(consumeAll()[0]?.originalOrder).toBeUndefined()

  await exchanges.cancel({ ...SHOP, billNo: 'EX-1', reason: '数量不对' })
  await copyAndNavigate()
  // Two shirts at 50 were sold and nothing was paid. With the return voided the whole 100 is owed
  // again, which shows that the sale was read after the voiding.
  expect(consumeAll()).toMatchObject([
    { originalOrder: { billNo: 'SO-1', unpaidAmount: 100 }, customer: { id: CUSTOMER.id } },
  ])
})
