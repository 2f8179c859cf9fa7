/*
 * Shows a blocking card in a modal until it is closed. Only the id of the closed card is kept, so
 * a card with another id opens the modal again.
 */
import type { AiCardAction } from '@corvane/shared/ai'
import { useState } from 'react'
import { DecisionModal } from '../agent/decision/DecisionModal'
import type { AnalyticsCardContext } from './cards/registry'

interface BlockingCardPanelProps {
  readonly card: AiCardAction | null
  readonly context: AnalyticsCardContext
}

/** Asks before the conversation goes on. Who closes the card can write instead. */
export function BlockingCardPanel({ card, context }: BlockingCardPanelProps) {
  // Holds one id at a time: after card A and then card B are closed, A would open again if it came
  // back.
  const [closedId, setClosedId] = useState<string>()
  const open = card && card.cardId !== closedId ? card : undefined
  return (
    <DecisionModal
      visible={open !== undefined}
      card={open}
      onReply={context.onDecisionReply}
      onDismiss={() => setClosedId(card?.cardId)}
      disabled={context.disabled}
    />
  )
}
