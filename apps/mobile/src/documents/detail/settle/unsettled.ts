/** Of the documents of a partner, those that a receipt or payment can still settle. */

import { getStillOwed, hasUnsettledBalance } from '@corvane/shared/ledger'
import type { GoodsBackByBillNo } from '../../../queries/documents/goodsBack'

export interface UnsettledAmounts {
  readonly finalAmount: number
  readonly paidAmount: number
  readonly unpaidAmount: number
}

interface Settled {
  readonly billNo: string
  readonly paidAmount: number | null
  readonly status: string
  readonly cancelledAt: Date | null
}

export function projectUnsettledOrderListItems<
  Order extends Settled & { readonly finalAmount: number | null },
  Row,
>(
  orders: readonly Order[],
  goodsBack: GoodsBackByBillNo | undefined,
  toRow: (order: Order, amounts: UnsettledAmounts) => Row,
): readonly Row[] {
  return projectUnsettled(orders, goodsBack, ({ finalAmount }) => finalAmount ?? 0, toRow)
}

/** An exchange after which the customer has nothing to pay is settled by giving money back, not by a receipt. */
export function projectUnsettledExchangeListItems<
  Exchange extends Settled & { readonly netAmount: number | null },
  Row,
>(
  exchanges: readonly Exchange[],
  toRow: (exchange: Exchange, amounts: UnsettledAmounts) => Row,
): readonly Row[] {
  const owed = exchanges.filter(({ netAmount }) => (netAmount ?? 0) > 0)
  return projectUnsettled(owed, undefined, ({ netAmount }) => netAmount ?? 0, toRow)
}

function projectUnsettled<Document extends Settled, Row>(
  documents: readonly Document[],
  goodsBack: GoodsBackByBillNo | undefined,
  totalOf: (document: Document) => number,
  toRow: (document: Document, amounts: UnsettledAmounts) => Row,
): readonly Row[] {
  return documents.flatMap((document) => {
    const { billNo, status, cancelledAt } = document
    const back = goodsBack?.get(billNo)
    const paid = { finalAmount: totalOf(document), paidAmount: document.paidAmount ?? 0 }
    if (!hasUnsettledBalance({ ...paid, status, cancelledAt }, back)) return []
    return [toRow(document, { ...paid, unpaidAmount: getStillOwed(paid, back) })]
  })
}
