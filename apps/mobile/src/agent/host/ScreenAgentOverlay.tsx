import type { AiCardAction } from '@corvane/shared/ai'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { DialogButton } from '../../ui/dialogs/DialogButton'
import { AppOverlayModal } from '../../ui/services/AppOverlayModal'
import { useBackHandler } from '../../ui/services/useBackHandler'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import { DecisionCard } from '../decision/DecisionCard'
import type { DecisionReply } from '../decision/replies'

export interface ScreenAgentOverlayProps {
  readonly decisionCard: AiCardAction | undefined
  readonly onDecisionReply: (reply: DecisionReply) => void
  readonly onDismissDecision: () => void
  readonly executing: boolean
  readonly onCancelExecution: () => void
}

/** Keeps hands off the screen while the agent works on it, and asks what it can't decide. */
export function ScreenAgentOverlay({
  decisionCard,
  onDecisionReply,
  onDismissDecision,
  executing,
  onCancelExecution,
}: ScreenAgentOverlayProps) {
  return (
    <>
      {executing && !decisionCard && <ExecutionVeil onCancel={onCancelExecution} />}
      <AppOverlayModal visible={decisionCard !== undefined} onRequestClose={onDismissDecision}>
        <View style={styles.backdrop} testID="screen-agent-overlay-backdrop">
          <View style={styles.card} testID="screen-agent-decision-card-wrap">
            {decisionCard && (
              <DecisionCard
                card={decisionCard}
                onReply={onDecisionReply}
                onDismiss={onDismissDecision}
              />
            )}
          </View>
        </View>
      </AppOverlayModal>
    </>
  )
}

function ExecutionVeil({ onCancel }: { readonly onCancel: () => void }) {
  useBackHandler(true, () => {
    onCancel()
    return true
  })
  return (
    <View style={styles.veil} testID="screen-agent-executing-veil">
      <View style={styles.progress}>
        <AppText role="body">正在执行语音指令…</AppText>
        <DialogButton
          rank="cancel"
          label="取消"
          onPress={onCancel}
          testID="screen-agent-executing-cancel"
        />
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
