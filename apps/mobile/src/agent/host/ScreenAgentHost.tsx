import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useStore } from 'zustand'
import { useTenantFeatureFlag } from '../../services/features/useTenantFeatureFlag'
import { useGlobalTransientToastStore } from '../../services/toastStore'
import { AppText } from '../../ui/AppText'
import { PlatformPressable } from '../../ui/containers/PlatformPressable'
import { useVoiceFabDockHeight } from '../../ui/entry/voiceFabDock'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import { useHeldSpeech } from '../../voice/useHeldSpeech'
import { askAssistant } from '../run/askAssistant'
import { type AgentScreen, AgentSession } from '../run/session'
import { screenAgentVoiceTargetLabelFor } from '../run/successMessage'
import { InstructionDialog } from './InstructionDialog'
import { ScreenAgentOverlay } from './ScreenAgentOverlay'

export interface ScreenAgentHostProps extends AgentScreen {
  readonly enabled: boolean
}

/** The assistant of one screen: its button above the screen's lower bars, and what it shows while it works. */
export function ScreenAgentHost({ enabled, ...screen }: ScreenAgentHostProps) {
  const isOffered = useTenantFeatureFlag('aiAssistantEnabled') && enabled
  const [session] = useState(() => new AgentSession(askAssistant))
  const { phase, card, flash, notice } = useStore(session.view)
  const [isAsking, setAsking] = useState(false)
  const speech = useHeldSpeech()
  const dockHeight = useVoiceFabDockHeight()
  const showToast = useGlobalTransientToastStore(({ show }) => show)
  useEffect(() => () => session.close(), [session])
  useEffect(() => {
    if (!isOffered) session.cancel()
  }, [isOffered, session])
  useEffect(() => {
    if (flash) showToast(flash.message)
  }, [flash, showToast])
  useEffect(() => {
    if (notice) showToast(notice.message)
  }, [notice, showToast])

  if (!isOffered) return null
  const name = screenAgentVoiceTargetLabelFor(screen.screenId)
  const endSpeech = async () => {
    if (!speech?.isListening) return
    const heard = await speech.stop()
    if (heard?.kind === 'text') await session.hear(heard.text, screen)
    if (heard?.kind === 'failed') {
      showToast('没能听写，请改为输入')
      setAsking(true)
    }
  }
  return (
    <>
      {speech?.isListening && (
        <View style={[styles.banner, { bottom: dockHeight + BANNER_ABOVE_DOCK }]}>
          <AppText role="body" style={styles.bannerText} accessibilityLiveRegion="polite">
            {name}正在听，松开执行
          </AppText>
        </View>
      )}
      {dockHeight > 0 && (
        <PlatformPressable
          accessibilityRole="button"
          accessibilityLabel={name}
          disabled={phase !== 'idle'}
          onPress={() => setAsking(true)}
          delayLongPress={VOICE_LONG_PRESS_DELAY_MS}
          onLongPress={speech ? speech.start : () => setAsking(true)}
          onPressOut={() => void endSpeech()}
          style={[
            styles.button,
            { bottom: dockHeight + Spacing.lg },
            phase !== 'idle' && styles.busy,
          ]}
          testID="screen-agent-button"
        >
          <AppIcon name="Voice" size={24} color={Colors.text.onPrimary} />
        </PlatformPressable>
      )}
      {isAsking && (
        <InstructionDialog
          title={name}
          canListen={speech !== undefined}
          onCancel={() => setAsking(false)}
          onSay={(text) => {
            setAsking(false)
            void session.hear(text, screen)
          }}
        />
      )}
      <ScreenAgentOverlay
        decisionCard={card}
        onDecisionReply={(reply) => session.answer(reply)}
        onDismissDecision={() => session.dismissCard()}
        executing={phase === 'executing'}
        onCancelExecution={() => session.cancel()}
      />
    </>
  )
}

/** A finger rests on the button for a tap, too. */
const VOICE_LONG_PRESS_DELAY_MS = 350
const BUTTON_SIZE = 56
const BANNER_ABOVE_DOCK = BUTTON_SIZE + 2 * Spacing.lg

const styles = StyleSheet.create({
  banner: {
    position: 'absolute',
    alignSelf: 'center',
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.sm,
    borderRadius: Radius.round,
    backgroundColor: Colors.overlay.floatingDark,
  },
  bannerText: { color: Colors.text.onPrimary },
  button: {
    position: 'absolute',
    // A long press on it is speech, not the choice of a text.
    userSelect: 'none',
    right: Spacing.lg,
    width: BUTTON_SIZE,
    height: BUTTON_SIZE,
    borderRadius: Radius.round,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.primary.main,
  },
  busy: { opacity: 0.5 },
})
