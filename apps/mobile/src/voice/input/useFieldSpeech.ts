import {
  buildVoiceAsrInput,
  normalizeVoiceForPurpose,
  PLAIN_TEXT_FIELD,
} from '@corvane/shared/recognition'
import { useId, useState } from 'react'
import { findSpeechRecogniser } from '../../platform/speech'
import { useTenantFeatureFlag } from '../../services/features/useTenantFeatureFlag'
import type { UseFieldSpeech } from '../../ui/inputs/fieldSpeech'
import { shouldFocusInputOnPress } from '../../ui/inputs/focusedInputs'
import { getLastFinalAsrEventSnapshot, recorder } from '../recorder/recording'
import { VOICE_PRESS_FOCUS_SUPPRESS_MS } from '../session/pressConstants'
import { usePressHoldVoiceSession } from '../session/usePressHoldVoiceSession'
import { useVoiceHintStore } from './hintStore'

/** Lets a text field listen. Undefined where it would only open a second field to write in. */
export const useFieldSpeech: UseFieldSpeech = ({ purposeId, label, isEditable, onSpoken }) => {
  const ownerId = useId()
  const isEnabled = useTenantFeatureFlag('voiceInputEnabled')
  const [canListen] = useState(() => findSpeechRecogniser() !== undefined)
  const [focus] = useState({ suppressedUntil: 0 })
  const { session, isThisInputRecording } = usePressHoldVoiceSession({
    ownerId,
    targetLabel: label,
    disabled: !isEditable,
    onTranscript: (transcript) => {
      const input = buildVoiceAsrInput(transcript, getLastFinalAsrEventSnapshot())
      const { primary } = normalizeVoiceForPurpose(purposeId ?? PLAIN_TEXT_FIELD, input)
      // An emptied quantity would count as 0.
      if (primary) onSpoken(primary)
      else useVoiceHintStore.getState().show(ownerId, label)
    },
  })
  if (!isEnabled || !canListen || !isEditable) return undefined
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
        isRecording: recorder.view.getState().isRecording,
        sessionActive: session.isActive,
        now: Date.now(),
        suppressFocusUntil: focus.suppressedUntil,
      }),
  }
}
