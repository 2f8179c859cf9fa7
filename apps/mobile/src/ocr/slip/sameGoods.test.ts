/*
 * Checks the search for a slip photographed twice: first against purchases booked through the real
 * service in a test database, then the comparison of goods by itself. The purchases differ from
 * one another in price, age, shop or supplier, so that each condition of the search has one that
 * it must leave out.
 */
import { DAY_MS, generateId } from '@corvane/shared/catalog'
import { afterEach, expect, it, vi } from 'vitest'
import { createEventStore } from '../../bookkeeping/eventStore'
import { createPurchaseOrderService } from '../../bookkeeping/services/purchaseOrder'
import {
  OTHER_SHOP_ID,
  openTestShop,
  SHIRT,
  SHOP,
  SUPPLIER,
  shirtsOf,
} from '../../bookkeeping/testShop'
import { storeRows } from '../../database/testDatabase'
import { describeSame, findSamePurchase } from './sameGoods'

// Puts the clock back even when a test fails halfway through, so that later tests don't run in the
// past.
afterEach(() => {
  vi.useRealTimers()
})

it('finds the purchase of this shop and supplier that had the same goods some days ago, until it is voided', async () => {
  const database = await openTestShop()
  const purchases = createPurchaseOrderService(createEventStore(database))
  const other = generateId()
  await storeRows(database, { suppliers: [{ id: other, tenant_id: SHOP.tenantId, name: '李记' }] })
  // Three pieces a purchase, so the price decides the amount: 25 makes 75, 26 makes 78 and 27
  // makes 81.
  const buy = (billNo: string, price: number, where = {}) => {
    const items = [shirtsOf('purchase', { '红/M': 2, '蓝/M': 1 }, price)]
    return purchases.create({ ...SHOP, supplierId: SUPPLIER.id, billNo, items, ...where })
  }
  // Fakes the date alone; real timers go on, so the database's work isn't held up.
  const goBack = (days: number) =>
    vi.useFakeTimers({ now: Date.now() - days * DAY_MS, toFake: ['Date'] })
  goBack(4)
  await buy('PO-0', 27)
  // The real clock must be back before the next goBack, which counts from Date.now(): otherwise it
  // would go two days back from four days ago.
  vi.useRealTimers()
  goBack(2)
  await buy('PO-1', 25)
  vi.useRealTimers()
  await buy('PO-2', 26)
  // This one and the next hold the same goods for 75 and are newer than PO-1, so they would be
  // found instead if shop or supplier were not looked at.
  await buy('PO-3', 25, { shopId: OTHER_SHOP_ID })
  await buy('PO-4', 25, { supplierId: other })
  const find = async (quantity = 3, amount = 75) => {
    const goods = [{ productBusinessId: SHIRT, quantity, amount }]
    return (await findSamePurchase(database, { ...SHOP, supplierId: SUPPLIER.id, goods }))?.billNo
  }
  expect([await find(), await find(3, 78)]).toEqual(['PO-1', 'PO-2'])
  // 81 is what PO-0 cost, but four days are past the limit of three. Two pieces for 75 match no
  // purchase, as pieces and amount must both agree.
  expect([await find(3, 81), await find(2, 75)]).toEqual([undefined, undefined])
  await purchases.cancel({ ...SHOP, billNo: 'PO-1' })
  expect(await find()).toBeUndefined()
})

it('one line that was read otherwise makes no other slip, and one that is the same no second photo', () => {
  const goodsOf = (...pieces: readonly number[]) =>
    pieces.map((quantity, at) => ({ productBusinessId: `K${at}`, quantity, amount: quantity * 5 }))
  // Two of three is more than half. One of three isn't, and with no goods at all zero is not more
  // than zero.
  expect(describeSame(goodsOf(1, 2, 3), goodsOf(1, 2, 8))).toBe('有 2 款的件数和价格一样，共 3 款')
  expect(describeSame(goodsOf(1, 2, 3), goodsOf(1, 7, 8))).toBeUndefined()
  expect(describeSame([], [])).toBeUndefined()
})
