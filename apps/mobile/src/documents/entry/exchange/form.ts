/** What an exchange says beside its goods. It is kept with the goods that come back. */

import { calculateExchangeNetAmount } from '@corvane/shared/ledger'
import { safeSubtract } from '@corvane/shared/money'
import { z } from 'zod'
import { calculateCartStats } from '../../../cart/stats'
import { createCartForm } from '../../../cart/ui/stores/cartForms'
import { getCartSceneItems } from '../../../cart/ui/stores/cartStore'
import {
  type ChosenCustomer,
  customerField,
  discountField,
  isWalkIn,
  noteFields,
  owedAfterCredit,
  paymentMethodField,
} from '../frame/formFields'
import {
  type ActualCashState,
  actualCashAuto,
  actualCashManual,
  customerUnlocked,
  paneFocus,
} from './state'

export const RETURN_SCENE = 'salesExchangeReturn'
export const OUT_SCENE = 'salesExchangeOut'
export const PANE_SCENES = { return: RETURN_SCENE, out: OUT_SCENE } as const

const exchangeSchema = z.object({
  focus: z.object({ active: z.enum(['return', 'out']) }).catch(paneFocus('return')),
  selectedCustomer: customerField,
  customerLock: z
    .discriminatedUnion('locked', [
      z.object({ locked: z.literal(false) }),
      z.object({ locked: z.literal(true), customerId: z.string() }),
    ])
    .catch(customerUnlocked()),
  originalOrder: z
    .object({
      id: z.string(),
      billNo: z.string(),
      unpaidAmount: z.number(),
      discountAmount: z.number().catch(0),
      lostAmount: z.number().catch(0),
    })
    .nullable()
    .catch(null),
  actualCash: z
    .discriminatedUnion('mode', [
      z.object({ mode: z.literal('auto') }),
      z.object({ mode: z.literal('manual'), input: z.string() }),
    ])
    .catch(actualCashAuto()),
  /** Whatever that comes to, also when the goods change. */
  isSettledInCash: z.boolean().catch(false),
  paymentMethod: paymentMethodField,
  discount: discountField,
  ...noteFields,
})

export type ExchangeForm = z.infer<typeof exchangeSchema>

export const exchangeForm = createCartForm(RETURN_SCENE, exchangeSchema)

/** The net is below 0 when the shop pays. What is still being typed counts only where its totals are given. */
export function readExchangeAmounts(
  { discount, originalOrder }: ExchangeForm,
  balance = 0,
  totals = { returned: totalOf(RETURN_SCENE), out: totalOf(OUT_SCENE) },
) {
  const goods = { returnTotalAmount: totals.returned, outTotalAmount: totals.out }
  const discountCapAmount = Math.max(0, calculateExchangeNetAmount({ ...goods, discountAmount: 0 }))
  // Goods may have come back since the discount was given.
  const discountAmount = Math.min(discount, discountCapAmount)
  const netAmount = calculateExchangeNetAmount({ ...goods, discountAmount })
  // What has not been paid for needn't be paid back.
  const { unpaidAmount = 0, lostAmount = 0 } = originalOrder ?? {}
  const refund = Math.max(0, safeSubtract(-netAmount, safeSubtract(unpaidAmount, lostAmount)))
  const cashAmount = netAmount < 0 ? refund : owedAfterCredit(netAmount, balance)
  return {
    ...goods,
    discountCapAmount,
    discountAmount,
    netAmount,
    cashAmount,
  }
}

/** What goes over the counter, once there is a customer who could also owe it. */
export function readActualCash(
  { isSettledInCash, actualCash }: ExchangeForm,
  cashAmount: number,
): ActualCashState {
  return isSettledInCash ? actualCashManual(String(cashAmount)) : actualCash
}

/** Money that was to go over the counter still does: who the customer is may be said last. */
export function chooseExchangeCustomer(selectedCustomer: ChosenCustomer | null): void {
  const form = exchangeForm.read()
  const { cashAmount } = readExchangeAmounts(form)
  const isNamedNow = isWalkIn(form.selectedCustomer) && !isWalkIn(selectedCustomer)
  exchangeForm.change({
    selectedCustomer,
    ...(isNamedNow && cashAmount > 0 && { isSettledInCash: true }),
  })
}

function totalOf(scene: typeof RETURN_SCENE | typeof OUT_SCENE): number {
  return calculateCartStats(getCartSceneItems(scene), scene).totalAmount
}
