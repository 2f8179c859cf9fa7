/*
 * Maps a payment method to its chart slice colour, falling back to the grey '#8E8E93' when the
 * lookup yields no colour.
 */
import type { PAYMENT_METHOD_DISPLAY_LABELS } from '@corvane/shared/ledger'
import { ownValue } from '@corvane/shared/sync'

const REPORT_PAYMENT_METHOD_COLORS: Readonly<
  Record<keyof typeof PAYMENT_METHOD_DISPLAY_LABELS, string>
> = {
  cash: '#E8684A',
  wechat: '#5AD8A6',
  alipay: '#5B8FF9',
  balance: '#F6BD16',
  other: '#9CA3AF',
}

export function getReportPaymentMethodColor(method: string): string {
  return ownValue(REPORT_PAYMENT_METHOD_COLORS, method) ?? '#8E8E93'
}
