/** The one door through which cards reach the conversation: what can't be shown is replaced by a card that says so. */

import {
  type AiCardAction,
  coerceAnalyticsCardPayload,
  isRenderableAnalyticsArtifact,
} from '@corvane/shared/ai'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { DecisionCard } from '../../agent/decision/DecisionCard'
import type { DecisionReply } from '../../agent/decision/replies'
import { Spacing } from '../../ui/tokens'
import { MalformedAnalyticsCard } from './AnalyticsCardFrame'
import { ChartCard } from './ChartCard'
import { InsightCard } from './InsightCard'
import { ListCard } from './ListCard'
import { MetricsCard } from './MetricsCard'

/** What becomes of the user's answer to a card. */
export interface AnalyticsCardContext {
  readonly onDecisionReply: (reply: DecisionReply) => void
  readonly disabled?: boolean | undefined
}

/**
 * A case that can't show its card leaves the switch instead of returning, so an unknown card type
 * and an unreadable payload both end at the malformed card, which still bears the title.
 */
function renderAiCard(
  card: AiCardAction,
  { onDecisionReply, disabled }: AnalyticsCardContext,
): ReactNode {
  const { cardType, title, payload } = card
  switch (cardType) {
    case 'decision':
      // A decision is checked but handed on whole, since its component takes the card itself.
      // chatState puts a finished answer's card to the same check before it holds the input, so a
      // question that shows as malformed here doesn't lock the user out there.
      if (!isRenderableAnalyticsArtifact(card)) break
      return <DecisionCard card={card} onReply={onDecisionReply} disabled={disabled} />
    case 'metrics': {
      // The component gets what the coercion gave back, not the raw payload; without a result the
      // card counts as malformed.
      const read = coerceAnalyticsCardPayload(cardType, payload).payload
      if (read) return <MetricsCard card={{ title, payload: read }} />
      break
    }
    case 'list': {
      const read = coerceAnalyticsCardPayload(cardType, payload).payload
      if (read) return <ListCard card={{ title, payload: read }} />
      break
    }
    case 'chart': {
      const read = coerceAnalyticsCardPayload(cardType, payload).payload
      if (read) return <ChartCard card={{ title, payload: read }} />
      break
    }
    case 'insight': {
      const read = coerceAnalyticsCardPayload(cardType, payload).payload
      if (read) return <InsightCard card={{ title, payload: read }} />
    }
  }
  return <MalformedAnalyticsCard title={title} />
}

/** A card that wants an answer doesn't stand among the others. */
export function InlineAiCards({
  cards,
  context,
}: {
  readonly cards: readonly AiCardAction[]
  readonly context: AnalyticsCardContext
}) {
  // Filtering comes before the test for emptiness: a message whose cards all block must not leave
  // an empty column with its bottom margin. Whatever isn't marked as blocking stays inline.
  const inline = cards.filter(({ interactionMode }) => interactionMode !== 'blocking')
  if (inline.length === 0) return null
  return (
    <View testID="analytics-inline-card-column" style={styles.stack}>
      {inline.map((card) => (
        <View key={card.cardId}>{renderAiCard(card, context)}</View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  stack: { width: '100%', gap: Spacing.sm, marginBottom: Spacing.sm },
})
