import type { AiCardAction } from '@corvane/shared/ai'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppOverlayModal } from '../ui/services/AppOverlayModal'
import { Colors, Spacing } from '../ui/tokens'
import { type AnalyticsCardContext, renderAiCard } from './cards/registry'

interface BlockingCardPanelProps {
  readonly card: AiCardAction | null
  readonly context: AnalyticsCardContext
}

/** Asks before the conversation goes on. Who closes the card can write instead. */
export function BlockingCardPanel({ card, context }: BlockingCardPanelProps) {
  const [closedId, setClosedId] = useState<string>()
  const open = card?.cardId === closedId ? null : card
  const close = () => setClosedId(card?.cardId)
  return (
    <AppOverlayModal visible={open !== null} onRequestClose={close}>
      <View testID="analytics-blocking-card" style={styles.backdrop}>
        <View key={open?.cardId} style={styles.card}>
          {open && renderAiCard(open, { ...context, onDismiss: close })}
        </View>
      </View>
    </AppOverlayModal>
  )
}

const styles = StyleSheet.create({
  backdrop: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    padding: Spacing.lg,
    backgroundColor: Colors.overlay.backdropSoft,
  },
  card: { width: '100%', maxWidth: 560, maxHeight: '100%' },
})
