/** The card that proposes transfer quantities from the stock of a shop. */

import type { AiCardAction } from '@corvane/shared/ai'
import { readDecision } from './replies'

export const STOCK_PROPOSAL_CARD_ID = 'screen_agent_local_fillTransferQuantitiesFromStock'

const WITHDRAWN = '库存查看权限已撤销，请取消并重试'

/** The right to see stock may go while the card is open: then it can only be closed. */
export function withdrawStockProposal(
  card: AiCardAction,
  canViewInventory: boolean,
): { readonly card: AiCardAction; readonly isWithdrawn: boolean } {
  const decision = readDecision(card)
  const isWithdrawn = card.cardId === STOCK_PROPOSAL_CARD_ID && !canViewInventory
  if (!isWithdrawn || decision?.mode !== 'select') return { card, isWithdrawn }
  const items = decision.items.map((item) => ({ ...item, subtitle: WITHDRAWN }))
  return { card: { ...card, payload: { ...decision, items } }, isWithdrawn }
}
