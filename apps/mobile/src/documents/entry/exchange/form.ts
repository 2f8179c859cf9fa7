/** What an exchange says beside its goods. It is kept with the goods that come back. */

import { PAYMENT_METHODS } from '@corvane/shared/ledger'
import { safeSubtract } from '@corvane/shared/money'
import { z } from 'zod'
import { calculateCartStats } from '../../../cart/stats'
import { createCartForm } from '../../../cart/ui/stores/cartForms'
import { getCartSceneItems } from '../../../cart/ui/stores/cartStore'
import { customerField, noteFields } from '../frame/formFields'
import { actualCashAuto, customerUnlocked, paneFocus } from './state'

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
    })
    .nullable()
    .catch(null),
  actualCash: z
    .discriminatedUnion('mode', [
      z.object({ mode: z.literal('auto') }),
      z.object({ mode: z.literal('manual'), input: z.string() }),
    ])
    .catch(actualCashAuto()),
  paymentMethod: z.enum(PAYMENT_METHODS).catch('wechat'),
  discount: z.number().min(0).catch(0),
  ...noteFields,
})

export type ExchangeForm = z.infer<typeof exchangeSchema>

export const exchangeForm = createCartForm(RETURN_SCENE, exchangeSchema)

/** The net is below 0 when the shop pays. */
export function readExchangeAmounts({ discount, originalOrder }: ExchangeForm) {
  const returnTotalAmount = totalOf(RETURN_SCENE)
  const outTotalAmount = totalOf(OUT_SCENE)
  const beforeDiscount = safeSubtract(outTotalAmount, returnTotalAmount)
  const discountCapAmount = Math.max(0, beforeDiscount)
  // Goods may have come back since the discount was given.
  const discountAmount = Math.min(discount, discountCapAmount)
  const netAmount = safeSubtract(beforeDiscount, discountAmount)
  /** What has not been paid for needn't be paid back. */
  const owed = netAmount < 0 ? (originalOrder?.unpaidAmount ?? 0) : 0
  const cashAmount = Math.max(0, safeSubtract(Math.abs(netAmount), owed))
  return {
    returnTotalAmount,
    outTotalAmount,
    discountCapAmount,
    discountAmount,
    netAmount,
    cashAmount,
  }
}

function totalOf(scene: typeof RETURN_SCENE | typeof OUT_SCENE): number {
  return calculateCartStats(getCartSceneItems(scene), scene).totalAmount
}
