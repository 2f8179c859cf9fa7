/** The one door through which cards reach the conversation: what can't be shown is replaced by a card that says so. */

import { type AiCardAction, coerceAnalyticsCardPayload } from '@corvane/shared/ai'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Spacing } from '../../ui/tokens'
import { MalformedAnalyticsCard } from './AnalyticsCardFrame'
import { ChartCard } from './ChartCard'
import { InsightCard } from './InsightCard'
import { ListCard } from './ListCard'
import { MetricsCard } from './MetricsCard'

export function renderAiCard({ cardType, title, payload }: AiCardAction): ReactNode {
  switch (cardType) {
    case 'metrics': {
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
export function InlineAiCards({ cards }: { readonly cards: readonly AiCardAction[] }) {
  const inline = cards.filter(({ interactionMode }) => interactionMode !== 'blocking')
  if (inline.length === 0) return null
  return (
    <View testID="analytics-inline-card-column" style={styles.stack}>
      {inline.map((card) => (
        <View key={card.cardId}>{renderAiCard(card)}</View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  stack: { width: '100%', gap: Spacing.sm, marginBottom: Spacing.sm },
})
