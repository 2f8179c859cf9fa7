/** What people call the money for a sale, on its screen as at home. The usual name comes first. */

import { PAYMENT_METHOD_LABELS, type PaymentMethod } from '../../ledger/enums'

export const RECEIVED_NAMES =
  '实收金额 实收 本单收款 收款 收了 收 先收 先付 先给 付了 付 定金 订金 押金'.split(' ')
export const DISCOUNT_NAMES = '优惠 抹零 抹掉 减免 少收 便宜 总共便宜 一共便宜'.split(' ')
export const ROUNDING_NAMES =
  '抹零 抹个零 抹零头 抹个零头 抹掉零头 零头抹掉 零头抹了 零头不要'.split(' ')

/** What people call a way to pay beside its label. */
const ALSO: Partial<Record<PaymentMethod, readonly string[]>> = {
  cash: ['付现', '现钱'],
  other: ['刷卡', '银行卡', '转账'],
}

export function paymentMethodNames(method: PaymentMethod): readonly string[] {
  const label = PAYMENT_METHOD_LABELS[method]
  return [
    label,
    `${label}付`,
    `${label}付款`,
    `${label}支付`,
    `${label}收款`,
    `${label}转账`,
    `${label}扫码`,
    `扫${label}`,
    ...(ALSO[method] ?? []),
  ]
}
