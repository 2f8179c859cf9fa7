/*
 * Writes a sale through the bookkeeping services, loads it into the return cart by a handoff, and
 * checks what findOverReturns says while a return is written and then voided. The order counts:
 * the cart stays filled from the handoff on, and only the books change between the later checks.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { createEventStore } from '../../../bookkeeping/eventStore'
import { createSalesExchangeService } from '../../../bookkeeping/services/salesExchange'
import { createSalesOrderService } from '../../../bookkeeping/services/salesOrder'
import { CUSTOMER, openTestShop, RED, SHOP, shirtsOf } from '../../../bookkeeping/testShop'
import { buildPrefillItems } from '../../../cart/prefill'
import { buildCartLinePricingLayers } from '../../../cart/pricing/layers'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { setDatabaseInstance } from '../../../database/instance'
import { RETURN_SCENE } from './form'
import { applyExchangeHandoff } from './handoff'
import { findOverReturns } from './overReturns'

const database = await openTestShop()
beforeAll(() => setDatabaseInstance(database))
afterAll(() => setDatabaseInstance(undefined))

it('notices what has come back already, unless that return was voided', async () => {
  const store = createEventStore(database)
  const sales = createSalesOrderService(store)
  const exchanges = createSalesExchangeService(store)
  const document = { ...SHOP, customerId: CUSTOMER.id }
  // Two red and one blue at 50 each are all that can come back.
  const items = [shirtsOf('sales', { '红/M': 2, '蓝/M': 1 }, 50)]
  const { id, billNo } = await sales.create({ ...document, billNo: 'SO-1', items })

  const { tenantId, shopId } = SHOP
  useCartStore.getState().setShopContext(shopId, tenantId)
  const { details } = await sales.getSalesExchangePrefillData(id)
  await applyExchangeHandoff(
    { handoffId: '1', source: 'detail', mode: 'replace', returnItems: buildPrefillItems(details) },
    { database, tenantId, shopId },
  )
  // Joins both lists of texts into one. The default for the lines is evaluated at each call, so it
  // reads the cart as it is then.
  const findAt = async (bill: string, lines = getCartSceneItems(RETURN_SCENE)) =>
    Object.values(await findOverReturns(database, SHOP, bill, lines)).flat()
  const find = () => findAt(billNo)
  expect(await find()).toEqual([])

  // The clerk pays less for a worn one, which has a line of its own.
  const red = { ...shirtsOf(RETURN_SCENE, {}, 50), skuState: undefined, skuBusinessId: RED }
  // Neither line alone exceeds the two that were sold, but together they are three. This fails if
  // lines are compared one by one.
  const apart = [2, 1].map((quantity) => ({ ...red, specMode: 'single', quantity }) as const)
  expect(await findAt(billNo, apart)).toEqual(['A1 原单还可退2件'])
  const linePricing = buildCartLinePricingLayers({ entered: 500 })
  // Two pieces at 500 make 1000 against 2 × 50 = 100. The number of pieces is right, so only the
  // price is told.
  const dear = { ...red, linePricing, specMode: 'single', quantity: 2 } as const
  expect(await findAt(billNo, [dear])).toEqual(['A1 退 ¥1000，原单只收了 ¥100'])

  // One red piece comes back by way of originalOrderId, so one is left while the cart still holds
  // two.
  const back = { ...document, billNo: 'EX-1', originalOrderId: id, exchangeItems: [] }
  await exchanges.create({ ...back, returnItems: [shirtsOf(RETURN_SCENE, { '红/M': 1 }, 50)] })
  expect(await find()).toEqual(['A1 [红 M] 原单还可退1件'])
  // No sale has this number, so there is nothing to compare the lines with.
  expect(await findAt('SO-2')).toEqual([])

  // Once the return is voided its piece counts as left again, and the two in the cart fit.
  await exchanges.cancel({ ...SHOP, billNo: 'EX-1', reason: '没有退' })
  expect(await find()).toEqual([])
})
