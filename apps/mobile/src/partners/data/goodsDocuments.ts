/*
 * Turns the items of a partner's statement into plain entries for lists of goods documents. Items
 * without an effect on goods drop out and the others keep their order, so a list that is newest
 * first stays so.
 */
import type { PartnerStatementItem } from '@corvane/shared/ledger'

/** A document that moved goods. */
export interface GoodsDocument {
  readonly id: string
  readonly eventType: string
  readonly title: string
  readonly subtitle?: string | undefined
  readonly billNo: string
  readonly billDate: Date
  readonly primaryQuantity: number
  readonly exchangePieces?:
    | { readonly returnQuantity: number; readonly outQuantity: number }
    | undefined
  readonly primaryAmount: number
}

/** The goods of a partner are on the documents of the statement; adjustments and money move none. */
export function buildGoodsDocuments(
  items: readonly PartnerStatementItem[],
): readonly GoodsDocument[] {
  return items.flatMap((item) => {
    const { eventType, goodsImpact, accountImpact } = item
    // An empty array adds nothing to the result of flatMap, which filters and maps in one pass.
    if (!goodsImpact) return []
    const { quantity = 0, returnQuantity = 0, outQuantity = 0 } = goodsImpact
    // Piece counts in both directions are given for exchanges only; other documents have just
    // primaryQuantity.
    const isExchange = eventType === 'sales_exchange'
    return {
      id: item.id,
      eventType,
      title: item.badgeLabel,
      subtitle: item.description,
      billNo: item.eventNo,
      billDate: item.eventDate,
      primaryQuantity: quantity,
      exchangePieces: isExchange ? { returnQuantity, outQuantity } : undefined,
      primaryAmount: accountImpact?.amount ?? 0,
    }
  })
}
