import {
  getStillOwed,
  resolvePartnerDisplayName,
  resolveSettledStatus,
} from '@corvane/shared/ledger'
import { safeAdd, safeSubtract } from '@corvane/shared/money'
import type { ReactNode } from 'react'
import { useGoodsBack } from '../../../screenData/lists/useGoodsBack'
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
  const paidAmount = order.paidAmount ?? 0
  const table = type === 'sales' ? 'sales_orders' : 'purchase_orders'
  const { goodsBack, loading } = useGoodsBack(table, [order])
  // Nobody is to read a debt that goods have settled.
  if (loading && !goodsBack) return null
  const back = goodsBack?.get(order.billNo)
  const metrics = buildTradeOrderHeaderMetrics({
    type,
    canViewAmounts,
    finalAmount,
    paidAmount: safeAdd(paidAmount, back?.keptAmount ?? 0),
    unpaidAmount: getStillOwed({ finalAmount, paidAmount }, back),
    setOffAmount: back ? safeSubtract(back.creditedAmount, back.refundedAmount) : 0,
    discountAmount: discountAmount ?? 0,
    totalQuantity: totalQuantity ?? 0,
  })
  return (
    <DocumentHeaderCards
      {...header}
      {...metrics}
      document={{ ...order, status: resolveSettledStatus({ ...order, paidAmount }, back) }}
      subject={resolvePartnerDisplayName(type === 'sales' ? 'customer' : 'supplier', partnerName)}
      billDate={order.billDate}
      testID={`order-detail-header-${type}`}
    />
  )
}
