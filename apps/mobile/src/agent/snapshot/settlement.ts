/** How a document is paid, as controls that take what people say at the till. */

import { DISCOUNT_NAMES, paymentMethodNames, ROUNDING_NAMES } from '@corvane/shared/ai'
import {
  PAYMENT_METHOD_LABELS,
  PAYMENT_METHOD_PICKER_VALUES,
  type PaymentMethod,
} from '@corvane/shared/ledger'
import { formatCurrencyCompact, safeSubtract, withoutOddChange } from '@corvane/shared/money'
import type { CartScene } from '../../cart/scenes'
import { noteAgreedTotal, readCartTotal, readDiscount } from '../../cart/ui/stores/cartTotal'
import { refuse } from '../tools/results'
import type { HandlerAnswer, SnapshotBundle } from './bundle'
import { registerNumericInputField, registerTapButton } from './operables'

export interface PaymentControls {
  /** Null until somebody has said how much. */
  readonly paidAmount: number | null
  /** What was due by then: further goods aren't in it. */
  readonly paidOf: number | null
  /**
   * May answer with a refusal or a remark, which goes back through the field's handler.
   */
  readonly setPaidAmount: (yuan: number) => HandlerAnswer
  readonly payInFull: () => void
  /** Whatever that is, also of further goods; nobody has named an amount. */
  readonly isPaidInFull: boolean
  readonly paymentMethod: PaymentMethod
  readonly setPaymentMethod: (method: PaymentMethod) => void
}

export interface SettlementControls extends PaymentControls {
  readonly discount: number
  readonly setDiscount: (yuan: number) => void
}

interface PaymentWords {
  /** Of the controls' targets. */
  readonly prefix: string
  readonly paidLabel: string
  readonly paidAliases: readonly string[]
}

/**
 * The first name becomes the label, the others its aliases; reordering the shared list changes
 * what the control is called.
 */
const [lessLabel = '', ...lessAliases] = DISCOUNT_NAMES
const [roundLabel = '', ...roundAliases] = ROUNDING_NAMES

/**
 * Discount, total and rounding all end in `setDiscount`: there is no total of its own to set. Each
 * reads the cart when it is called, not when the snapshot is built.
 */
export function registerSettlementOperables(
  bundle: SnapshotBundle,
  words: PaymentWords & { readonly scene: CartScene },
  controls: SettlementControls,
): void {
  const { scene, prefix } = words
  const { discount, setDiscount } = controls
  const accept = (yuan: number) => yuan >= 0
  // The same sentence may have brought the goods, and a discount.
  const readTotal = () => readCartTotal(scene)
  // A discount may take the whole total but no more: of 100, 100 passes and 120 is refused.
  const lower = (yuan: number) => {
    const total = readTotal()
    if (yuan > total) return refuse(`优惠最多 ${formatCurrencyCompact(total)}`)
    setDiscount(yuan)
  }
  // Turns a wished total into a discount: of goods for 100, "90" sets a discount of 10. A higher
  // total would need a negative discount, so it is refused and sent to the unit prices.
  const lowerTo = (yuan: number) => {
    const total = readTotal()
    if (yuan > total) return refuse(`现在合计 ${formatCurrencyCompact(total)}，请改单价`)
    // `lower` can't refuse here, as the difference never exceeds the total while `yuan` isn't
    // negative; that is why its answer may be dropped. The agreed total is noted after the
    // discount is set.
    lower(safeSubtract(total, yuan))
    noteAgreedTotal(scene)
  }
  registerNumericInputField(bundle, `${prefix}/discount`, lessLabel, discount, lower, {
    aliases: lessAliases,
    accept,
  })
  // Takes the discount from the store, since `discount` above is the one of the build and may be
  // outdated by an earlier step.
  const readDue = () => safeSubtract(readTotal(), readDiscount(scene))
  registerPaymentOperables(bundle, words, { ...controls, readDue })
  registerNumericInputField(bundle, `${prefix}/total`, '合计金额', null, lowerTo, { accept })
  const roundOff = () => {
    // Rounds what is left after the discount, but `lowerTo` reckons from the full total, so the
    // new discount replaces the old one. With a total of 105 and a discount of 2, a due of 103
    // brought down to 100 makes the discount 5, not 3.
    const due = readDue()
    const rounded = withoutOddChange(due)
    return rounded < due ? lowerTo(rounded) : { ok: true, flashLabel: '没有抹零，请说优惠多少' }
  }
  registerTapButton(bundle, `${prefix}/roundOff`, roundLabel, roundOff, { aliases: roundAliases })
}

/**
 * Needs `readDue` from its caller, because each document reckons its due in another way.
 */
export function registerPaymentOperables(
  bundle: SnapshotBundle,
  { prefix, paidLabel, paidAliases }: PaymentWords,
  controls: PaymentControls & { readonly readDue: () => number },
): void {
  const { paidAmount, paidOf, setPaidAmount, payInFull, isPaidInFull, readDue } = controls
  const accept = (yuan: number) => yuan >= 0
  registerNumericInputField(bundle, `${prefix}/paidAmount`, paidLabel, paidAmount, setPaidAmount, {
    aliases: paidAliases,
    accept,
  })
  // Only to be read.
  const keep = { accept: () => false }
  registerNumericInputField(bundle, `${prefix}/paidOf`, '付款时应付', paidOf, () => undefined, keep)
  // "还欠一百" was reckoned elsewhere, of what should be due here.
  const expectDue = (yuan: number) =>
    yuan === readDue()
      ? undefined
      : refuse(`现在应付 ${formatCurrencyCompact(readDue())}，请说付了多少`)
  // Changes nothing. With 100 due, "100" passes silently; "90" is refused with the present due, so
  // that no wrong amount is taken over.
  registerNumericInputField(bundle, `${prefix}/due`, '应付金额', null, expectDue, { accept })
  registerTapButton(bundle, `${prefix}/payInFull`, '付清', payInFull, {
    aliases: ['结清'],
    value: isPaidInFull ? '已付清' : undefined,
  })
  const choose = (method: PaymentMethod) => {
    // Set before the remark is decided, so the choice holds in either case. The remark comes only
    // where something was paid and the method differs from that of the build.
    controls.setPaymentMethod(method)
    // A document has one, also for what was paid otherwise before.
    if (!paidAmount || method === controls.paymentMethod) return undefined
    return { ok: true, flashLabel: `整单都记为${PAYMENT_METHOD_LABELS[method]}` }
  }
  for (const method of PAYMENT_METHOD_PICKER_VALUES) {
    const [label = '', ...aliases] = paymentMethodNames(method)
    const ref = `${prefix}/paymentMethod/${method}`
    registerTapButton(bundle, ref, label, () => choose(method), { aliases })
  }
}
