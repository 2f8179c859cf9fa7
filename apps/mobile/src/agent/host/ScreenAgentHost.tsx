/*
 * Ties one AgentSession to the screen that renders it. Spoken text and prepared steps go into the
 * session together with a view of the screen; the phase, card, flash and notice in its store come
 * back as buttons, overlay, success flash and toast. Replies and cancellations from the overlay
 * return to the same session. It is cancelled when the assistant is no longer offered and closed
 * on unmount.
 */
import { type Ref, useEffect, useImperativeHandle, useState } from 'react'
import { useStore } from 'zustand'
import { createLogger } from '../../log/logger'
import { useTenantFeatureFlag } from '../../services/features/useTenantFeatureFlag'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { showToast } from '../../services/toastStore'
import { useVoiceFabRoom } from '../../ui/entry/useVoiceFabDock'
import { useVoiceFabColumnWidth, useVoiceFabDockHeight } from '../../ui/entry/voiceFabDock'
import { FloatingVoiceButton } from '../../voice/button/FloatingVoiceButton'
import { getScreenAgentFabLayoutRoute } from '../../voice/button/placement'
import type { AgentScreen } from '../run/agentScreen'
import { askAssistant } from '../run/askAssistant'
import type { PreparedStep } from '../run/plan'
import { AgentSession } from '../run/session'
import { screenAgentVoiceTargetLabelFor } from '../run/successMessage'
import { refreshProductSpecAxes } from './refreshSpecAxes'
import { ScreenAgentOverlay } from './ScreenAgentOverlay'
import { ScreenAgentSuccessFlash } from './ScreenAgentSuccessFlash'

const log = createLogger('ScreenAgentHost')

/**
 * The screen gives its resourceKey as a plain value; the getter that AgentScreen asks for is built
 * from it below.
 */
export interface ScreenAgentHostProps extends Omit<AgentScreen, 'getResourceKey'> {
  readonly resourceKey: string
  readonly enabled: boolean
  /** On the button, where it does more than add goods. */
  readonly face?: string | undefined
  readonly ref?: Ref<ScreenAgentHandle> | undefined
}

/**
 * Lets the owner of the ref run steps that are already prepared, without any speech.
 */
export interface ScreenAgentHandle {
  readonly carryOut: (steps: readonly PreparedStep[]) => Promise<void>
}

/** The assistant of one screen: its button above the screen's lower bars, and what it shows while it works. */
export function ScreenAgentHost({ enabled, face, ref, ...screen }: ScreenAgentHostProps) {
  const isOffered = useTenantFeatureFlag('aiAssistantEnabled') && enabled
  // The initializer runs on mount alone, so renders share one session and a running instruction
  // isn't lost.
  const [session] = useState(() => new AgentSession(askAssistant))
  const { phase, card, flash, notice } = useStore(session.view)
  // An instruction outlasts the drawing in which it was heard.
  const latest = useLatestRef(screen)
  // Most fields are copied when an instruction starts. The two getters go back to the ref at each
  // call, so a long run sees the current key and snapshot instead of those it began with.
  const readScreen = () => ({
    ...latest.current,
    getResourceKey: () => latest.current.resourceKey,
    getSnapshot: () => latest.current.getSnapshot(),
  })
  // Without a dependency list the handle is renewed after each render.
  useImperativeHandle(ref, () => ({
    carryOut: (steps) => session.carryOut(steps, readScreen()),
  }))
  const dockHeight = useVoiceFabDockHeight()
  const columnWidth = useVoiceFabColumnWidth()
  useVoiceFabRoom(isOffered)
  // Runs on unmount, since the session itself never changes.
  useEffect(() => () => session.close(), [session])
  useEffect(() => {
    // Withdrawing the feature in the middle of a run stops that run. While it is offered, the spec
    // words are refreshed instead, and a failure there is merely logged.
    if (!isOffered) session.cancel()
    else refreshProductSpecAxes().catch((error) => log.debug('The last known words hold', error))
  }, [isOffered, session])
  // Until the next instruction: it would cover what that one asks.
  useEffect(() => notice && showToast(notice.message), [notice])

  // Must stay below the hooks: React needs the same ones called in each render, offered or not.
  if (!isOffered) return null
  // Shared by both buttons, so an answer spoken over the card reaches session.hear just as a first
  // instruction does.
  const voice = {
    routeName: getScreenAgentFabLayoutRoute(screen.screenId),
    name: screenAgentVoiceTargetLabelFor(screen.screenId),
    // The last argument is the key from the render that made this handler; readScreen supplies the
    // one current when the words arrive. They can differ if the screen has moved on in between.
    onSpoken: (text: string) => void session.hear(text, readScreen(), screen.resourceKey),
  }
  // The main button is disabled in any phase but idle and can cancel while thinking. During
  // execution the overlay offers the cancelling.
  return (
    <>
      <FloatingVoiceButton
        {...voice}
        face={face}
        dockHeight={dockHeight}
        columnWidth={columnWidth}
        disabled={phase !== 'idle'}
        onCancel={phase === 'thinking' ? () => session.cancel() : undefined}
        testID="screen-agent-button"
      />
      <ScreenAgentOverlay
        visible={card !== undefined}
        decisionCard={card}
        onDecisionReply={(reply) => session.answer(reply)}
        onDismissDecision={() => session.dismissCard()}
        executing={phase === 'executing'}
        onCancelExecution={() => session.cancel()}
      >
        {/* The card covers the screen with its button: it can be answered aloud, too. */}
        <FloatingVoiceButton
          {...voice}
          name="口头回答"
          face="回答"
          dockHeight={1}
          testID="screen-agent-answer-button"
        />
      </ScreenAgentOverlay>
      {flash && <ScreenAgentSuccessFlash flash={flash} />}
    </>
  )
}
