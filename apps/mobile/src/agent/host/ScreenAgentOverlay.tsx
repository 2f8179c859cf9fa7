import type { AiCardAction } from '@corvane/shared/ai'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { DialogButton } from '../../ui/dialogs/DialogButton'
import { AppOverlayModal } from '../../ui/services/AppOverlayModal'
import { useBackHandler } from '../../ui/services/useBackHandler'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import { DecisionCard } from '../decision/DecisionCard'
import type { DecisionReply } from '../decision/replies'

export interface ScreenAgentOverlayProps {
  /** Without a card it only keeps hands off. */
  readonly visible: boolean
  readonly decisionCard: AiCardAction | undefined
  readonly onDecisionReply: (reply: DecisionReply) => void
  readonly onDismissDecision: () => void
  readonly executing?: boolean | undefined
  readonly onCancelExecution?: (() => void) | undefined
  /** Stays usable beside the card. */
  readonly children?: ReactNode
}

/** Keeps hands off the screen while the agent works on it, and asks what it can't decide. */
export function ScreenAgentOverlay({
  visible,
  decisionCard,
  onDecisionReply,
  onDismissDecision,
  executing = false,
  onCancelExecution,
  children,
}: ScreenAgentOverlayProps) {
  return (
    <>
      {executing && !decisionCard && <ExecutionVeil onCancel={onCancelExecution} />}
      <AppOverlayModal visible={visible} onRequestClose={onDismissDecision}>
        <View style={styles.backdrop} testID="screen-agent-overlay-backdrop">
          <View style={styles.card} testID="screen-agent-decision-card-wrap">
            {decisionCard && (
              <DecisionCard
                key={keyOf(decisionCard)}
                card={decisionCard}
                onReply={onDecisionReply}
                onDismiss={onDismissDecision}
                showNoMatchOption={false}
              />
            )}
          </View>
          {children}
        </View>
      </AppOverlayModal>
    </>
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

function ExecutionVeil({ onCancel }: { readonly onCancel: (() => void) | undefined }) {
  useBackHandler(true, () => {
    onCancel?.()
    return true
  })
  return (
    <View style={styles.veil} testID="screen-agent-executing-veil">
      <View style={styles.progress}>
        <AppText role="body">正在执行语音指令…</AppText>
        {onCancel && (
          <DialogButton
            rank="cancel"
            label="取消"
            onPress={onCancel}
            testID="screen-agent-executing-cancel"
          />
        )}
      </View>
    </View>
  )
}

const DIM = 'rgba(0, 0, 0, 0.35)'

const styles = StyleSheet.create({
  backdrop: {
    ...StyleSheet.absoluteFill,
    justifyContent: 'center',
    alignItems: 'center',
    paddingHorizontal: Spacing.lg,
    backgroundColor: DIM,
  },
  card: { width: '100%', maxWidth: 560, maxHeight: '82%' },
  veil: {
    ...StyleSheet.absoluteFill,
    zIndex: 9999,
    justifyContent: 'center',
    alignItems: 'center',
    backgroundColor: DIM,
  },
  progress: {
    gap: Spacing.md,
    padding: Spacing.lg,
    borderRadius: Radius.card,
    backgroundColor: Colors.background.primary,
  },
})
