/** Makes the text fields of the whole application listen. */

import { registerVoicePurposes } from '@corvane/shared/recognition'
import { provideFieldSpeech } from '../ui/inputs/fieldSpeech'
import { fieldEar } from './input/fieldEar'

export function connectVoice(): void {
  registerVoicePurposes()
  provideFieldSpeech(fieldEar)
}
