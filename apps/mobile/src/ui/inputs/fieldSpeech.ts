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

/** The ear of one field. */
export interface FieldSpeech {
  /** The finger has rested long enough on the field. */
  readonly press: () => void
  readonly release: () => void
  /** Whether a touch now means typing, and not the end of a sentence. */
  readonly allowsFocus: () => boolean
  /** The field has gone from the screen. */
  readonly close: () => void
}

export interface FieldSpeechSource {
  /** Undefined where nothing can listen now. The field answers as it was drawn last. */
  readonly open: (
    field: () => SpokenField,
    onListening: (isListening: boolean) => void,
  ) => FieldSpeech | undefined
  /** Whether a field may offer to listen. */
  readonly useIsHeard: () => boolean
}

let source: FieldSpeechSource = { open: () => undefined, useIsHeard: () => false }

/** Before the first field is drawn. Without it fields are for typing. */
export function provideFieldSpeech(provided: FieldSpeechSource): void {
  source = provided
}

export const openFieldSpeech: FieldSpeechSource['open'] = (field, onListening) =>
  source.open(field, onListening)

export const useIsHeard = (): boolean => source.useIsHeard()
