/*
 * Checks how much money changes hands as customer, goods and typed amounts change. Each test puts
 * lines into the two scenes, changes exchangeForm and reads the outcome through `settled`, which
 * runs the form's amounts through getActualCashAmount. Lines cost 50 apiece, so the expected sums
 * follow from the quantities.
 */
import { afterEach, expect, it } from 'vitest'
import { lineOf } from '../../../cart/testLines'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import { IN_FULL } from '../frame/formFields'
import { exchangeForm, OUT_SCENE, RETURN_SCENE, readExchangeAmounts } from './form'
import { getActualCashAmount } from './state'

// The form lives in the cart store, which the tests share; without leaving the shop, lines and
// typed amounts would reach the next test.
afterEach(() => useCartStore.getState().leaveShop())

const wang = { id: 'wang', name: '王姐', phone: '' }

/**
 * Replaces the lines of the scene instead of adding to them: one piece and then two leave 2, worth
 * 100, not 3.
 */
function put(scene: typeof RETURN_SCENE | typeof OUT_SCENE, quantity: number): void {
  const line = lineOf({ scene, quantity, unitPrice: 50, linePricing: { entered: 50 } })
  useCartStore.getState().takeLines(scene, [line])
}

function settled(): number {
  const { actualCash, netAmount } = readExchangeAmounts(exchangeForm.read())
  return getActualCashAmount(actualCash, netAmount)
}

it('whoever gets a name has money over the counter only where somebody said so, also when more goods come', () => {
  put(RETURN_SCENE, 1)
  exchangeForm.change({ selectedCustomer: wang })
  expect(settled()).toBe(0)
  exchangeForm.change({ selectedCustomer: null })
  // Said while there was no named customer, and it has to survive naming one. It stands for the
  // whole sum and not a number, so a second piece raises 50 to 100.
  exchangeForm.change({ paidAmount: IN_FULL })
  exchangeForm.change({ selectedCustomer: wang })
  put(RETURN_SCENE, 2)
  expect(settled()).toBe(100)
})

// Three out and two back leave 50 for her to pay. With one out the net turns to -50 and the
// entered amount is ignored, but it is kept and counts again when the third piece returns.
it.each([
  ['20', 20],
  [IN_FULL, 50],
])('%s that she was to pay is nothing that she gets', (paidAmount, paid) => {
  exchangeForm.change({ selectedCustomer: wang })
  put(RETURN_SCENE, 2)
  put(OUT_SCENE, 3)
  exchangeForm.change({ paidAmount })
  expect(settled()).toBe(paid)
  put(OUT_SCENE, 1)
  expect(settled()).toBe(0)
  // The discount is none of hers by now.
  exchangeForm.change({ discount: 0 })
  expect(settled()).toBe(0)
  put(OUT_SCENE, 3)
  expect(settled()).toBe(paid)
})

it('what was typed before an update is still there', () => {
  put(OUT_SCENE, 1)
  const actualCash = { mode: 'manual', input: '20' }
  // The older shape has no paidAmount, so the schema takes it from actualCash.input.
  useCartStore.getState().setForm(RETURN_SCENE, { actualCash, isSettledInCash: false })
  expect(settled()).toBe(20)
  // An emptied paidAmount must win over the older input, or the 20 would come back.
  exchangeForm.change({ paidAmount: '' })
  expect(settled()).toBe(0)
})
