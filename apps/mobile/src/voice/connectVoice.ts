/** Makes the text fields of the whole application listen. */

import { registerVoicePurposes } from '@corvane/shared/recognition'
import { provideFieldSpeech } from '../ui/inputs/fieldSpeech'
import { useFieldSpeech } from './input/useFieldSpeech'

export function connectVoice(): void {
  registerVoicePurposes()
  provideFieldSpeech(useFieldSpeech)
}
