/*
 * Blocks the screen in one of two ways: a veil with progress text while the agent executes, or a
 * decision modal when it needs an answer. A card takes precedence, so the two are not drawn
 * together. The component holds no state: replies, dismissal and cancelling all go out through the
 * callbacks it is given.
 */
import type { AiCardAction } from '@corvane/shared/ai'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { DialogButton } from '../../ui/dialogs/DialogButton'
import { useBackHandler } from '../../ui/services/useBackHandler'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import { DecisionModal, MODAL_DIM } from '../decision/DecisionModal'
import type { DecisionReply } from '../decision/replies'

export interface ScreenAgentOverlayProps {
  /** Without a card it only keeps hands off. */
  readonly visible: boolean
  /**
   * While there is one, the veil is left out even if executing is true, so that it can't lie over
   * the question.
   */
  readonly decisionCard: AiCardAction | undefined
  readonly onDecisionReply: (reply: DecisionReply) => void
  readonly onDismissDecision: () => void
  readonly executing?: boolean | undefined
  /**
   * Without it the veil has no cancel button, and the back key does nothing.
   */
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
      <DecisionModal
        visible={visible}
        card={decisionCard}
        onReply={onDecisionReply}
        onDismiss={onDismissDecision}
        showNoMatchOption={false}
      >
        {children}
      </DecisionModal>
    </>
  )
}

/**
 * A component of its own, so that the back handler lives just as long as the veil is drawn.
 */
function ExecutionVeil({ onCancel }: { readonly onCancel: (() => void) | undefined }) {
  // Returning true marks the press as handled even when there is nothing to cancel; otherwise back
  // could leave the screen in the middle of a run.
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

/**
 * The veil fills its parent and is stacked high to cover the controls beside it. It borrows its
 * dimming from the modal, so that screen and card darken alike.
 */
const styles = StyleSheet.create({
  veil: {
    ...StyleSheet.absoluteFill,
    zIndex: 9999,
    justifyContent: 'center',
    alignItems: 'center',
    backgroundColor: MODAL_DIM,
  },
  progress: {
    gap: Spacing.md,
    padding: Spacing.lg,
    borderRadius: Radius.card,
    backgroundColor: Colors.background.primary,
  },
})
