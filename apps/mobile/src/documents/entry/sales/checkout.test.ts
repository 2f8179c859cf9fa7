import { afterEach, expect, it } from 'vitest'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import { nextPayment, salesCheckout } from './checkout'

afterEach(() => useCartStore.getState().leaveShop())

it('one customer who pays in cash changes nothing for the next, two in a row do', () => {
  const begun = (['cash', 'wechat', 'cash', 'cash', 'alipay', 'cash'] as const).map((paid) => {
    salesCheckout.change({ paymentMethod: paid })
    salesCheckout.change(nextPayment(salesCheckout.read()))
    return salesCheckout.read().paymentMethod
  })
  expect(begun).toEqual(['wechat', 'wechat', 'wechat', 'cash', 'cash', 'cash'])
})
