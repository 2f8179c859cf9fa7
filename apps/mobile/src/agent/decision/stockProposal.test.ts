/*
 * Checks that withdrawing the right to see stock blanks the proposal card, while a permitted
 * reader's card and a card with another id come back unchanged.
 */
import type { AiCardAction } from '@corvane/shared/ai'
import { expect, it } from 'vitest'
import { STOCK_PROPOSAL_CARD_ID, withdrawStockProposal } from './stockProposal'

const PROPOSAL: AiCardAction = {
  kind: 'card',
  cardType: 'decision',
  cardId: STOCK_PROPOSAL_CARD_ID,
  title: '按库存填写',
  interactionMode: 'blocking',
  payload: { mode: 'select', items: [{ id: 'a', label: '填写', subtitle: '共 58 件' }] },
}

it('hides what the shop has once its reader may no longer see it, on this card alone', () => {
  expect(withdrawStockProposal(PROPOSAL, true)).toEqual({ card: PROPOSAL, isWithdrawn: false })
  const { card, isWithdrawn } = withdrawStockProposal(PROPOSAL, false)
  expect(isWithdrawn).toBe(true)
  // Searches the whole card as text, so the figure would be found in whichever field it remained.
  expect(JSON.stringify(card)).not.toContain('58')
  const other = { ...PROPOSAL, cardId: 'other' }
  expect(withdrawStockProposal(other, false)).toEqual({ card: other, isWithdrawn: false })
})
