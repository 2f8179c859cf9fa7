/*
 * Heads a sale or a purchase with what is still open on it. The order's own figures give a first
 * unpaid amount, which the open amounts of the partner's account then override. Both the header
 * metrics and the settled status are derived from that one result, so they can't contradict each
 * other.
 */
import {
  getOrderUnpaid,
  isDocumentTerminalCancelled,
  resolvePartnerDisplayName,
  resolveSettledStatus,
} from '@corvane/shared/ledger'
import { safeSubtract } from '@corvane/shared/money'
import type { ReactNode } from 'react'
import { useOpenAmounts } from '../../../screenData/lists/useOpenAmounts'
import { DocumentHeaderCards } from './DocumentHeaderCards'
import { buildTradeOrderHeaderMetrics, type TradeOrderFigures } from './metrics'

export interface ShownOrder {
  readonly billNo: string
  readonly billDate: Date
  readonly status: string
  readonly cancelledAt: Date | null
  readonly cancelledReason: string | null
  readonly remark: string | null
  readonly discountAmount: number | null
  readonly finalAmount: number
  readonly paidAmount: number | null
  readonly totalQuantity: number | null
}

export interface OrderDetailCardProps extends Pick<TradeOrderFigures, 'type' | 'canViewAmounts'> {
  readonly order: ShownOrder
  readonly partnerName: string | null
  readonly partnerDeleted: boolean
  readonly operatorName: string | undefined
  readonly headerAction: ReactNode
}

/** What heads a sale or a purchase. */
export function OrderDetailCard({
  type,
  order,
  partnerName,
  canViewAmounts,
  ...header
}: OrderDetailCardProps) {
  const { finalAmount, discountAmount, totalQuantity } = order
  // A missing payment counts as 0, here and in the status below, which gets this value in place of
  // the order's own.
  const paidAmount = order.paidAmount ?? 0
  const partnerType = type === 'sales' ? 'customer' : 'supplier'
  // Called before the early return, as hooks must run in the same order on each render, and so for
  // cancelled orders too.
  const { openAmounts, loading } = useOpenAmounts(partnerType, [order])
  // A cancelled order owes nothing, so it isn't held back while the account loads.
  const notPaid = isDocumentTerminalCancelled(order)
    ? 0
    : getOrderUnpaid({ finalAmount, paidAmount })
  // Nobody is to read a debt that the account has settled.
  if (notPaid > 0 && loading) return null
  // An open amount of 0 is kept, as ?? replaces just a missing entry. With 100 not paid and 30
  // open in the account, 30 is shown as unpaid and 100 - 30 = 70 as set off.
  const unpaidAmount = openAmounts?.get(order.billNo) ?? notPaid
  const metrics = buildTradeOrderHeaderMetrics({
    type,
    canViewAmounts,
    finalAmount,
    paidAmount,
    unpaidAmount,
    setOffAmount: safeSubtract(notPaid, unpaidAmount),
    discountAmount: discountAmount ?? 0,
    totalQuantity: totalQuantity ?? 0,
  })
  return (
    <DocumentHeaderCards
      {...header}
      {...metrics}
      document={{ ...order, status: resolveSettledStatus({ ...order, paidAmount }, unpaidAmount) }}
      subject={resolvePartnerDisplayName(partnerType, partnerName)}
      billDate={order.billDate}
      testID={`order-detail-header-${type}`}
    />
  )
}
