/** The inputs that have the focus, so that whoever takes over the screen can end their editing; and who may get it. */

import { createListeners } from '../../platform/listeners'

export const { subscribe: registerFocusedSmartVoiceInput, tell: blurFocusedSmartVoiceInputs } =
  createListeners()

export interface FocusSituation {
  readonly isEditable: boolean
  /** By any voice control. */
  readonly isRecording: boolean
  readonly sessionActive: boolean
  readonly now: number
  readonly suppressFocusUntil: number
}

/** The touch that ends a sentence must not open the keyboard. */
export function shouldFocusInputOnPress({
  isEditable,
  isRecording,
  sessionActive,
  now,
  suppressFocusUntil,
}: FocusSituation): boolean {
  return isEditable && !isRecording && !sessionActive && now >= suppressFocusUntil
}
