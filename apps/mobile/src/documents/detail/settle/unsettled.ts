/** Of the documents of a partner, those that a receipt or payment can still settle. */

import { getOrderUnpaid, isDocumentTerminalCancelled } from '@corvane/shared/ledger'
import type { OpenAmounts } from '../../../queries/documents/openAmounts'

/**
 * unpaidAmount may come from the open amounts, so it need not equal finalAmount less paidAmount.
 */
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
  openAmounts: OpenAmounts | undefined,
  toRow: (order: Order, amounts: UnsettledAmounts) => Row,
): readonly Row[] {
  // An order without a total counts as 0, so it is offered only if the open amounts have something
  // for it.
  return projectUnsettled(orders, openAmounts, ({ finalAmount }) => finalAmount ?? 0, toRow)
}

/** An exchange after which the customer has nothing to pay is settled by giving money back, not by a receipt. */
export function projectUnsettledExchangeListItems<
  Exchange extends Settled & { readonly netAmount: number | null },
  Row,
>(
  exchanges: readonly Exchange[],
  openAmounts: OpenAmounts | undefined,
  toRow: (exchange: Exchange, amounts: UnsettledAmounts) => Row,
): readonly Row[] {
  // Of net amounts -20, 0 and 5 only the 5 stays, and null counts as 0. Filtering first keeps the
  // others out even if an open amount is known for them.
  const owed = exchanges.filter(({ netAmount }) => (netAmount ?? 0) > 0)
  return projectUnsettled(owed, openAmounts, ({ netAmount }) => netAmount ?? 0, toRow)
}

/**
 * Works out what is open for each document and leaves out those with nothing to settle. The
 * documents keep their order.
 */
function projectUnsettled<Document extends Settled, Row>(
  documents: readonly Document[],
  openAmounts: OpenAmounts | undefined,
  totalOf: (document: Document) => number,
  toRow: (document: Document, amounts: UnsettledAmounts) => Row,
): readonly Row[] {
  return documents.flatMap((document) => {
    const paid = { finalAmount: totalOf(document), paidAmount: document.paidAmount ?? 0 }
    // The open amount has precedence, even when it is 0. Only a bill number missing from the map,
    // or no map at all, leads to the document's own figures.
    const unpaidAmount = openAmounts?.get(document.billNo) ?? getOrderUnpaid(paid)
    if (unpaidAmount <= 0 || isDocumentTerminalCancelled(document)) return []
    return [toRow(document, { ...paid, unpaidAmount })]
  })
}
