/*
 * Checks parking against a real test shop with two clocks that can differ: the faked one of the
 * device, and the server time that recordServerTime notes. The first test moves them separately;
 * the second parks and restores a sale. The cart is shared state, so it leaves the shop after each
 * test.
 */
import { firstValueFrom } from 'rxjs'
import { afterEach, expect, it, vi } from 'vitest'
import { openTestShop, SHOP } from '../../../bookkeeping/testShop'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import { recordServerTime } from '../../../services/network/serverTime'
import { salesCheckout } from './checkout'
import {
  observeParkedOrders,
  parkSale,
  removeExpiredParkedOrders,
  restoreParkedOrder,
} from './parkedOrders'

vi.mock('../../../platform/alert', () => ({ showAlert: vi.fn() }))
vi.mock('../../../platform/keyValue', () => import('../../../services/testDevice'))

afterEach(() => {
  vi.useRealTimers()
  useCartStore.getState().leaveShop()
})

it('a parked sale lasts a day by the clock of the server, whatever the devices take for today', async () => {
  const database = await openTestShop()
  const clerk = { ...SHOP, userId: SHOP.operatedBy }
  useCartStore.getState().setShopContext(SHOP.shopId, SHOP.tenantId)
  const noonOf = (day: number) => new Date(Date.UTC(2026, 0, day, 12))
  // Only Date is faked: timers stay real, so what waits on them still goes on.
  const setClock = (day: number) => vi.useFakeTimers({ now: noonOf(day), toFake: ['Date'] })
  const hearServer = (day: number) => recordServerTime(noonOf(day).toUTCString())
  const countLeft = async () => {
    await removeExpiredParkedOrders(database, clerk)
    return (await firstValueFrom(observeParkedOrders(database, clerk))).length
  }

  // The device is two days behind, so the sale is parked as of day 5. The device reaching day 7
  // changes nothing; the server saying so does.
  await hearServer(5)
  setClock(3)
  await parkSale(database, clerk)
  expect(await countLeft()).toBe(1)
  setClock(7)
  expect(await countLeft()).toBe(1)
  await hearServer(7)
  expect(await countLeft()).toBe(0)
})

it('a sale that was parked still knows for which of its goods somebody has paid', async () => {
  const database = await openTestShop()
  const clerk = { ...SHOP, userId: SHOP.operatedBy }
  useCartStore.getState().setShopContext(SHOP.shopId, SHOP.tenantId)
  const paid = { paidAmount: 'full', paidOf: 160 }
  salesCheckout.change(paid)
  await parkSale(database, clerk)
  // Parking resets the checkout, so the figures expected below can only come from what was stored.
  expect(salesCheckout.read().paidOf).toBeNull()
  const [parked] = await firstValueFrom(observeParkedOrders(database, clerk))
  await restoreParkedOrder(database, clerk, parked?.id ?? '')
  expect(salesCheckout.read()).toMatchObject(paid)
})
