import type { AiCardAction } from '@corvane/shared/ai'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppOverlayModal } from '../../ui/services/AppOverlayModal'
import { Spacing } from '../../ui/tokens'
import { DecisionCard, type DecisionCardProps } from './DecisionCard'

export interface DecisionModalProps
  extends Pick<DecisionCardProps, 'onReply' | 'showNoMatchOption' | 'disabled'> {
  readonly visible: boolean
  /** Without a card the screen is only dimmed. */
  readonly card: AiCardAction | undefined
  readonly onDismiss: () => void
  /** Stays usable beside the card. */
  readonly children?: ReactNode
}

export const MODAL_DIM = 'rgba(0, 0, 0, 0.35)'

/** A question over the screen that it is about. */
export function DecisionModal({
  visible,
  card,
  onReply,
  onDismiss,
  showNoMatchOption,
  disabled,
  children,
}: DecisionModalProps) {
  return (
    <AppOverlayModal visible={visible} onRequestClose={onDismiss}>
      <View style={styles.backdrop} testID="screen-agent-overlay-backdrop">
        <View style={styles.card} testID="screen-agent-decision-card-wrap">
          {card && (
            <DecisionCard
              key={keyOf(card)}
              card={card}
              onReply={onReply}
              onDismiss={onDismiss}
              showNoMatchOption={showNoMatchOption}
              disabled={disabled}
            />
          )}
        </View>
        {children}
      </View>
    </AppOverlayModal>
  )
}

const cardKeys = new WeakMap<AiCardAction, number>()
let lastKey = 0

/** All questions of one tool have the same id, and the next may offer the same options. */
function keyOf(card: AiCardAction): number {
  const key = cardKeys.get(card) ?? ++lastKey
  cardKeys.set(card, key)
  return key
}

const styles = StyleSheet.create({
  backdrop: {
    ...StyleSheet.absoluteFill,
    justifyContent: 'center',
    alignItems: 'center',
    paddingHorizontal: Spacing.lg,
    backgroundColor: MODAL_DIM,
  },
  card: { width: '100%', maxWidth: 560, maxHeight: '82%' },
})
