/** What people say of the money that is left between both lists: "补五十就行", "退她二十", "差的先记账". */

import { formatCurrencyCompact, lineAmount, safeDivide, safeSubtract } from '@corvane/shared/money'
import type {
  DifferenceSide,
  ExchangeSettlement,
} from '../../../agent/snapshot/salesReturnExchange'
import { refuse } from '../../../agent/tools/results'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { noteAgreedTotal } from '../../../cart/ui/stores/cartTotal'
import { readPaid } from '../frame/checkoutForm'
import { IN_FULL, isWalkIn } from '../frame/formFields'
import { exchangeForm, RETURN_SCENE, readExchangeAmounts } from './form'

/** Nobody lets a customer off with less than half of what the new goods cost, or asks for less than half of what is due: others are meant then. */
const MOST_OFF = 0.5
/** Who gives back less than this of what the goods cost may mean a part, or others. */
const LEAST_REFUNDED = 0.7
/** Less than ten yuan are rounded off, and no debt. */
const MOST_ROUNDED = 9

export function exchangeSettlement(): ExchangeSettlement {
  const { change } = exchangeForm
  const payInFull = () => change({ paidAmount: IN_FULL })
  const form = exchangeForm.read()
  const { netAmount, discountAmount } = readExchangeAmounts(form)
  // What was handed back to her is no part of what she pays later.
  const paidOf = Number(form.paidOf) * Math.sign(netAmount)
  const paid = readPaid(paidOf > 0 ? { ...form, paidOf } : { paidAmount: '', paidOf: null })
  return {
    ...paid,
    // "补50" may only have named what is due.
    isPaidInFull: paid.paidAmount !== null && paid.paidAmount === paid.paidOf,
    letOff: discountAmount,
    paymentMethod: form.paymentMethod,
    settle: settleDifference,
    payInFull,
    readDue: () => Math.abs(readExchangeAmounts(exchangeForm.read()).netAmount),
    setPaidAmount(yuan) {
      const { cashAmount, netAmount } = readExchangeAmounts(exchangeForm.read())
      if (netAmount < 0 && yuan > cashAmount) return refuse(tellDifference(netAmount))
      const isStranger = isWalkIn(exchangeForm.read().selectedCustomer)
      const left = safeSubtract(cashAmount, yuan)
      // Who gives more gets his change.
      if (isStranger && (left === 0 || (netAmount > 0 && left < 0))) return payInFull()
      // Of a stranger it counts once he has a name: he may be about to get one.
      change({ paidAmount: String(yuan) })
      if (!isStranger) return undefined
      return refuse(`散客的差价 ${formatCurrencyCompact(cashAmount)} 要当面结清，记账请先选择客户`)
    },
    setPaymentMethod: (paymentMethod) => change({ paymentMethod }),
  }
}

/** The customer may be let off a part of what he has to pay; any other amount says that the goods are wrong. */
function settleDifference(side: DifferenceSide, yuan: number) {
  if (side !== 'collected') priceReturned(yuan)
  const { returnTotalAmount, outTotalAmount } = readExchangeAmounts(exchangeForm.read())
  const due = safeSubtract(outTotalAmount, returnTotalAmount)
  const off = side !== 'refunded' && due > 0 ? safeSubtract(due, yuan) : 0
  const mostOff = (yuan > 0 ? due : outTotalAmount) * MOST_OFF
  const isAsSaid = {
    collected: due >= 0 && off >= 0 && (due > 0 || yuan === 0) && off <= mostOff,
    refunded: due === -yuan,
    either: due > 0 ? off >= 0 && off <= MOST_ROUNDED : due === -yuan,
  }[side]
  if (!isAsSaid) return refuse(`${tellDifference(due)}，请说哪款商品多少钱`)
  // Whoever tops up fifty hands over fifty, also with credit on the account, and what was given back stays that.
  const isStranger = isWalkIn(exchangeForm.read().selectedCustomer)
  exchangeForm.change({ discount: off, paidAmount: isStranger ? IN_FULL : String(yuan) })
  noteAgreedTotal(RETURN_SCENE)
  return { ok: true, flashLabel: tellDifference(safeSubtract(due, off)) }
}

/** What is given back for the only goods, where none are taken instead, is what the customer paid for them. */
function priceReturned(yuan: number): void {
  const form = exchangeForm.read()
  const { returnTotalAmount, outTotalAmount } = readExchangeAmounts(form)
  const [line, another] = getCartSceneItems(RETURN_SCENE)
  if (!line || another || outTotalAmount > 0 || form.originalOrder) return
  const price = safeDivide(yuan, line.quantity)
  const isLikely =
    yuan >= returnTotalAmount * LEAST_REFUNDED && yuan <= returnTotalAmount / MOST_OFF
  if (isLikely && lineAmount(price, line.quantity) === yuan)
    useCartStore.getState().setLineDealPrice(RETURN_SCENE, line.id, price)
}

function tellDifference(due: number): string {
  if (due === 0) return '现在不补不退'
  return `现在${due < 0 ? '应退' : '应补'} ${formatCurrencyCompact(Math.abs(due))}`
}
