import {
  buildVoiceAsrInput,
  filterVoiceDecimal,
  filterVoiceInteger,
  getVoicePurposeInputKind,
  normalizeVoiceForPurpose,
  PLAIN_TEXT_FIELD,
  type VoiceAsrInput,
  type VoicePurposeId,
} from '@corvane/shared/recognition'
import { useId, useState } from 'react'
import { useTenantFeatureFlag } from '../../services/features/useTenantFeatureFlag'
import type { UseFieldSpeech } from '../../ui/inputs/fieldSpeech'
import { shouldFocusInputOnPress } from '../../ui/inputs/focusedInputs'
import { VOICE_PRESS_FOCUS_SUPPRESS_MS } from '../../ui/inputs/pressConstants'
import { canListen, getLastFinalAsrEventSnapshot, recorder } from '../recorder/recording'
import { usePressHoldVoiceSession } from '../session/usePressHoldVoiceSession'
import { useVoiceHintStore } from './hintStore'

/** Lets a text field listen. Undefined where it would only open a second field to write in. */
export const useFieldSpeech: UseFieldSpeech = ({ purposeId, label, isEditable, onSpoken }) => {
  const ownerId = useId()
  const isEnabled = useTenantFeatureFlag('voiceInputEnabled')
  const [isHeard] = useState(canListen)
  const [focus] = useState({ suppressedUntil: 0 })
  const { session, isThisInputRecording } = usePressHoldVoiceSession({
    ownerId,
    targetLabel: label,
    disabled: !isEditable,
    onTranscript: (transcript) => {
      const input = buildVoiceAsrInput(transcript, getLastFinalAsrEventSnapshot())
      const text = fitVoiceText(purposeId ?? PLAIN_TEXT_FIELD, input)
      // An emptied quantity would count as 0.
      if (text) onSpoken(text)
      else useVoiceHintStore.getState().show(ownerId, label)
    },
  })
  if (!isEnabled || !isHeard || !isEditable) return undefined
  return {
    isListening: isThisInputRecording,
    press: () => void session.handleLongPress(),
    release: () => {
      focus.suppressedUntil = Date.now() + VOICE_PRESS_FOCUS_SUPPRESS_MS
      session.handleStopRecording()
    },
    allowsFocus: () =>
      shouldFocusInputOnPress({
        isEditable,
        // What is taken in writing is typed into such a field, too.
        isRecording: recorder.view.getState().bannerPhase !== 'idle',
        sessionActive: session.isActive,
        now: Date.now(),
        suppressFocusUntil: focus.suppressedUntil,
      }),
  }
}

/** What comes from the cloud is taken as it is written; a field of figures still takes nothing else. */
function fitVoiceText(purpose: VoicePurposeId, input: VoiceAsrInput): string {
  const { primary } = normalizeVoiceForPurpose(purpose, input)
  const kind = getVoicePurposeInputKind(purpose)
  if (kind === 'integer') return filterVoiceInteger(primary)
  return kind === 'decimal' ? filterVoiceDecimal(primary) : primary
}
