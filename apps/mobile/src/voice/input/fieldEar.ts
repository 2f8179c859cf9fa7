import {
  AI_CHAT_MESSAGE,
  buildVoiceAsrInput,
  filterVoiceDecimal,
  filterVoiceInteger,
  getVoicePurposeInputKind,
  IPV4_ADDRESS_FIELD,
  normalizeVoiceForPurpose,
  PLAIN_TEXT_FIELD,
  type VoiceAsrInput,
  type VoicePurposeId,
} from '@corvane/shared/recognition'
import type { FieldSpeechSource } from '../../ui/inputs/fieldSpeech'
import { shouldFocusInputOnPress } from '../../ui/inputs/focusedInputs'
import { VOICE_PRESS_FOCUS_SUPPRESS_MS } from '../../ui/inputs/pressConstants'
import {
  canListen,
  getLastFinalAsrEventSnapshot,
  pressHoldSurroundings,
  recorder,
} from '../recorder/recording'
import { PressHoldVoiceSession } from '../session/pressHold'
import { showVoiceControl } from '../session/showVoiceControl'
import { useVoiceHintStore } from './hintStore'
import { useIsHeard } from './useIsHeard'

let opened = 0

/** Lets text fields listen. Not where it would only open a second field to write in. */
export const fieldEar: FieldSpeechSource = {
  open: (field, onListening) => {
    if (!pressHoldSurroundings.isVoiceEnabled() || !canListen()) return undefined
    opened += 1
    const ownerId = `field-${opened}`
    let suppressFocusUntil = 0
    const session = new PressHoldVoiceSession(pressHoldSurroundings, () => ({
      ownerId,
      targetLabel: field().label,
      disabled: !field().isEditable,
      onTranscript: (transcript) => {
        const { purposeId, label, onSpoken } = field()
        const input = buildVoiceAsrInput(transcript, getLastFinalAsrEventSnapshot())
        const text = fitVoiceText(purposeId ?? PLAIN_TEXT_FIELD, input)
        // An emptied quantity would count as 0.
        if (text) onSpoken(text)
        else useVoiceHintStore.getState().show(ownerId, label)
      },
    }))
    return {
      press: () => void session.handleLongPress(),
      release: () => {
        suppressFocusUntil = Date.now() + VOICE_PRESS_FOCUS_SUPPRESS_MS
        session.handleStopRecording()
      },
      allowsFocus: () =>
        shouldFocusInputOnPress({
          isEditable: field().isEditable,
          // What is taken in writing is typed into such a field, too.
          isRecording: recorder.view.getState().bannerPhase !== 'idle',
          sessionActive: session.isActive,
          now: Date.now(),
          suppressFocusUntil,
        }),
      close: showVoiceControl(ownerId, session, onListening),
    }
  },
  useIsHeard,
}

/** In all others a pause means nothing: "三十，五件" are 35. */
const WRITTEN_WITH_PAUSES: readonly VoicePurposeId[] = [
  PLAIN_TEXT_FIELD,
  AI_CHAT_MESSAGE,
  IPV4_ADDRESS_FIELD,
]

/** What comes from the cloud is taken as it is written; a field of figures still takes nothing else. */
function fitVoiceText(purpose: VoicePurposeId, input: VoiceAsrInput): string {
  const hasPauses = WRITTEN_WITH_PAUSES.includes(purpose)
  const rawText = hasPauses ? input.rawText : input.rawText.replace(/[，。、]/g, '')
  const { primary } = normalizeVoiceForPurpose(purpose, { ...input, rawText })
  const kind = getVoicePurposeInputKind(purpose)
  if (kind === 'integer') return filterVoiceInteger(primary)
  return kind === 'decimal' ? filterVoiceDecimal(primary) : primary
}
