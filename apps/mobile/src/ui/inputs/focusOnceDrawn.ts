import type { SmartVoiceInputHandle } from './SmartVoiceInput'

/** For the `ref` of the field that a dialog opens with. */
export function focusOnceDrawn(field: SmartVoiceInputHandle | null): void {
  field?.focus()
}
