/** How a document is paid, as controls that take what people say at the till. */

import {
  PAYMENT_METHOD_LABELS,
  PAYMENT_METHOD_PICKER_VALUES,
  type PaymentMethod,
} from '@corvane/shared/ledger'
import { formatCurrencyCompact } from '@corvane/shared/money'
import type { CartScene } from '../../cart/scenes'
import { calculateCartStats } from '../../cart/stats'
import { getCartSceneItems } from '../../cart/ui/stores/cartStore'
import { refuse } from '../tools/results'
import type { HandlerAnswer, SnapshotBundle } from './bundle'
import { registerNumericInputField, registerTapButton } from './operables'

export interface SettlementControls {
  readonly discount: number
  readonly setDiscount: (yuan: number) => void
  readonly paidAmount: number
  readonly setPaidAmount: (yuan: number) => HandlerAnswer
  readonly setPaymentMethod: (method: PaymentMethod) => void
}

interface SettlementWords {
  readonly scene: CartScene
  /** Of the controls' targets. */
  readonly prefix: string
  readonly paidLabel: string
  readonly paidAliases: readonly string[]
}

export function registerSettlementOperables(
  bundle: SnapshotBundle,
  { scene, prefix, paidLabel, paidAliases }: SettlementWords,
  { discount, setDiscount, paidAmount, setPaidAmount, setPaymentMethod }: SettlementControls,
): void {
  const accept = (yuan: number) => yuan >= 0
  const lower = (yuan: number) => {
    // The same sentence may have brought the goods.
    const { totalAmount } = calculateCartStats(getCartSceneItems(scene), scene)
    if (yuan > totalAmount) return refuse(`优惠最多 ${formatCurrencyCompact(totalAmount)}`)
    setDiscount(yuan)
  }
  registerNumericInputField(bundle, `${prefix}/discount`, '优惠', discount, lower, {
    aliases: ['抹零', '抹掉', '减免', '少收', '便宜', '总共便宜'],
    accept,
  })
  registerNumericInputField(bundle, `${prefix}/paidAmount`, paidLabel, paidAmount, setPaidAmount, {
    aliases: paidAliases,
    accept,
  })
  for (const method of PAYMENT_METHOD_PICKER_VALUES) {
    const label = PAYMENT_METHOD_LABELS[method]
    const choose = () => setPaymentMethod(method)
    registerTapButton(bundle, `${prefix}/paymentMethod/${method}`, label, choose, {
      aliases: [`${label}付`, `${label}付款`, `${label}支付`, `${label}收款`],
    })
  }
}
