import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createEventStore } from '../../bookkeeping/eventStore'
import { createPurchaseOrderService } from '../../bookkeeping/services/purchaseOrder'
import { createSalesExchangeService } from '../../bookkeeping/services/salesExchange'
import { createSalesOrderService } from '../../bookkeeping/services/salesOrder'
import { CUSTOMER, openTestShop, SHOP, SUPPLIER, shirtsOf } from '../../bookkeeping/testShop'
import type { CartScene } from '../../cart/scenes'
import { calculateCartStats } from '../../cart/stats'
import { getCartSceneItems, useCartStore } from '../../cart/ui/stores/cartStore'
import { setDatabaseInstance } from '../../database/instance'
import { recordsOf } from '../../database/models'
import { exchangeForm, OUT_SCENE, RETURN_SCENE, readExchangeAmounts } from './exchange/form'
import { submitExchange } from './exchange/submit'
import { IN_FULL } from './frame/formFields'
import { purchaseAmounts, purchaseCheckout } from './purchase/checkout'
import { submitPurchase } from './purchase/submit'
import { checkoutAmounts, salesCheckout } from './sales/checkout'
import { submitSale } from './sales/submit'

vi.mock('../../platform/alert', () => ({ showAlert: async () => ({ text: '继续提交' }) }))

let database: Awaited<ReturnType<typeof openTestShop>>
beforeEach(async () => {
  database = await openTestShop()
  setDatabaseInstance(database)
  useCartStore.getState().setShopContext(SHOP.shopId, SHOP.tenantId)
})
afterEach(() => {
  useCartStore.getState().leaveShop()
  setDatabaseInstance(undefined)
})

/** Of both partners, below 0 as on every account. */
const CREDIT = -9.4

const needs = () => ({
  database,
  shop: SHOP,
  balance: CREDIT,
  user: { ...SHOP, userId: SHOP.operatedBy },
  specAxisLabels: { color: '颜色', size: '尺码' },
  canSeeStock: false,
})
const selectedCustomer = { ...CUSTOMER, phone: '13800000000' }

/** As the screens write, but for the guard against a second tap. */
async function commit<Data>(write: () => Promise<Data>) {
  return { status: 'committed', data: await write() } as const
}

/** Two of them; gives back what they come to. */
function putShirts(scene: CartScene, entered: number): number {
  const shirts = shirtsOf(scene, { '红/M': { quantity: 2, entered } }, entered)
  useCartStore.getState().replaceSceneItems(scene, [shirts])
  return calculateCartStats(getCartSceneItems(scene), scene).totalAmount
}

/** Each gives back what its screen says is due, and what it is written with. */
const WRITERS = {
  async sale() {
    salesCheckout.change({ selectedCustomer, discount: 0.9, paidAmount: IN_FULL })
    const total = putShirts('sales', 25.15)
    const { payable, due } = checkoutAmounts(total, salesCheckout.read(), CREDIT)
    const orders = createSalesOrderService(createEventStore(database))
    await submitSale(
      {
        ...needs(),
        stock: new Map(),
        secureRequest: async () => true,
        createSaleOrder: (order, billNo = '') => orders.create({ ...SHOP, ...order, billNo }),
      },
      commit,
    )
    const [row] = await recordsOf(database, 'sales_orders').query().fetch()
    return [payable, row?.finalAmount, due, row?.paidAmount]
  },
  async purchase() {
    const selectedSupplier = SUPPLIER
    purchaseCheckout.change({ selectedSupplier, discount: 0.9, paidAmount: IN_FULL })
    const total = putShirts('purchase', 25.15)
    const { payable, due } = purchaseAmounts(total, purchaseCheckout.read(), CREDIT)
    const orders = createPurchaseOrderService(createEventStore(database))
    await submitPurchase(
      {
        ...needs(),
        pricingConfig: { markupRatePercent: 50, tailDigit: null },
        createPurchaseOrder: (order, billNo = '') => orders.create({ ...SHOP, ...order, billNo }),
      },
      commit,
    )
    const [row] = await recordsOf(database, 'purchase_orders').query().fetch()
    return [payable, row?.finalAmount, due, row?.paidAmount]
  },
  async exchange() {
    exchangeForm.change({ selectedCustomer, discount: 0.9, paidAmount: IN_FULL })
    putShirts(RETURN_SCENE, 10)
    putShirts(OUT_SCENE, 35.15)
    const { netAmount, cashAmount } = readExchangeAmounts(exchangeForm.read(), CREDIT)
    const exchanges = createSalesExchangeService(createEventStore(database))
    await submitExchange(
      {
        ...needs(),
        createSalesExchange: (exchange) => exchanges.create({ ...SHOP, ...exchange }),
      },
      commit,
    )
    const [row] = await recordsOf(database, 'sales_exchanges').query().fetch()
    return [netAmount, row?.netAmount, cashAmount, row?.paidAmount]
  },
}

it.each(Object.entries(WRITERS))(
  'the %s is written with what its screen says is due, and is paid in full with what credit leaves of it',
  async (_, write) => {
    expect(await write()).toEqual([49.4, 49.4, 40, 40])
  },
)
