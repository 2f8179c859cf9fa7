/** What an exchange says beside its goods. It is kept with the goods that come back. */

import { calculateExchangeNetAmount } from '@corvane/shared/ledger'
import { safeSubtract } from '@corvane/shared/money'
import { z } from 'zod'
import { readCartTotal } from '../../../cart/ui/stores/cartTotal'
import { createCheckoutForm } from '../frame/checkoutForm'
import { creditFor, customerSettlementFields, IN_FULL, owedAfterCredit } from '../frame/formFields'
import { actualCashAuto, actualCashManual, customerUnlocked, paneFocus } from './state'

export const RETURN_SCENE = 'salesExchangeReturn'
export const OUT_SCENE = 'salesExchangeOut'
export const EXCHANGE_SCENES = [RETURN_SCENE, OUT_SCENE] as const
export const PANE_SCENES = { return: RETURN_SCENE, out: OUT_SCENE } as const

/** What was paid, as an exchange has it that was begun before an update. */
const formerSchema = z
  .object({
    isSettledInCash: z.boolean().catch(false),
    actualCash: z.object({ input: z.string() }).catch({ input: '' }),
  })
  .transform(({ isSettledInCash, actualCash }) => ({
    paidAmount: isSettledInCash ? IN_FULL : actualCash.input,
  }))

const exchangeSchema = z.preprocess(
  (form) => ({ ...formerSchema.parse(form), ...Object(form) }),
  z.object({
    focus: z.object({ active: z.enum(['return', 'out']) }).catch(paneFocus('return')),
    /** As long as there are goods. */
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
    ...customerSettlementFields,
  }),
)

export type ExchangeForm = z.infer<typeof exchangeSchema>

export const exchangeForm = createCheckoutForm(
  RETURN_SCENE,
  exchangeSchema,
  (form) => readExchangeAmounts(form).netAmount,
)

/** The net is below 0 when the shop pays. What is still being typed counts only where its totals are given. */
export function readExchangeAmounts(
  form: ExchangeForm,
  balance?: number,
  totals = { returned: readCartTotal(RETURN_SCENE), out: readCartTotal(OUT_SCENE) },
) {
  const { discount, originalOrder, paidAmount, paidOf } = form
  const goods = { returnTotalAmount: totals.returned, outTotalAmount: totals.out }
  const discountCapAmount = Math.max(0, calculateExchangeNetAmount({ ...goods, discountAmount: 0 }))
  // Goods may have come back since the discount was given.
  const discountAmount = Math.min(discount, discountCapAmount)
  const netAmount = calculateExchangeNetAmount({ ...goods, discountAmount })
  // What has not been paid for needn't be paid back.
  const { unpaidAmount = 0, lostAmount = 0 } = originalOrder ?? {}
  const refund = Math.max(0, safeSubtract(-netAmount, safeSubtract(unpaidAmount, lostAmount)))
  const cashAmount = netAmount < 0 ? refund : owedAfterCredit(netAmount, creditFor(form, balance))
  // Money that she was to pay is none that she gets.
  const isOtherWay = paidOf !== null && paidOf < 0 !== netAmount < 0
  return {
    ...goods,
    discountCapAmount,
    discountAmount,
    netAmount,
    cashAmount,
    /** What goes over the counter, once there is a customer who could also owe it. */
    actualCash:
      !paidAmount || isOtherWay
        ? actualCashAuto()
        : actualCashManual(paidAmount === IN_FULL ? String(cashAmount) : paidAmount),
  }
}
