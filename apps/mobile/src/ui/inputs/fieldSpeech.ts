/** Speech into a text field comes from a feature of its own, which is given to the kit at start. */

import type { VoicePurposeId } from '@corvane/shared/recognition'

export type InputSource = 'keyboard' | 'voice'

export interface SpokenField {
  readonly purposeId: VoicePurposeId | undefined
  /** Told to the user while the field listens. */
  readonly label: string
  readonly isEditable: boolean
  readonly onSpoken: (text: string) => void
}

export interface FieldSpeech {
  readonly isListening: boolean
  /** The finger has rested long enough on the field. */
  readonly press: () => void
  readonly release: () => void
  /** Whether a touch now means typing, and not the end of a sentence. */
  readonly allowsFocus: () => boolean
}

/** Undefined where nothing can listen. */
export type UseFieldSpeech = (field: SpokenField) => FieldSpeech | undefined

let useProvidedSpeech: UseFieldSpeech = () => undefined

/** Before the first field is drawn. Without it fields are for typing. */
export function provideFieldSpeech(use: UseFieldSpeech): void {
  useProvidedSpeech = use
}

export const useFieldSpeech: UseFieldSpeech = (field) => useProvidedSpeech(field)
