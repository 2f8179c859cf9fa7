import { afterEach, expect, it } from 'vitest'
import { lineOf } from '../../../cart/testLines'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import {
  chooseExchangeCustomer,
  exchangeForm,
  OUT_SCENE,
  RETURN_SCENE,
  readActualCash,
  readExchangeAmounts,
} from './form'
import { getActualCashAmount } from './state'

afterEach(() => useCartStore.getState().leaveShop())

it('money that was to go over the counter still does when the customer is named and more goods come', () => {
  const { takeLines } = useCartStore.getState()
  const price = { entered: 50, effective: 50 }
  const priced = { unitPrice: 50, linePricing: price }
  const settled = () => {
    const form = exchangeForm.read()
    const { cashAmount, netAmount } = readExchangeAmounts(form)
    return getActualCashAmount(readActualCash(form, cashAmount), netAmount)
  }
  takeLines(RETURN_SCENE, [lineOf({ ...priced, scene: RETURN_SCENE, quantity: 1 })])
  chooseExchangeCustomer({ id: 'wang', name: '王姐', phone: '' })
  expect(settled()).toBe(50)
  takeLines(RETURN_SCENE, [lineOf({ ...priced, scene: RETURN_SCENE, quantity: 2 })])
  expect(settled()).toBe(100)
  takeLines(OUT_SCENE, [lineOf({ ...priced, scene: OUT_SCENE, quantity: 3 })])
  expect(settled()).toBe(50)
})
