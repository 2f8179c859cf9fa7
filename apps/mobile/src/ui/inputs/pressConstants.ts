/** How a finger on a voice control is understood. */

/** Of a text field. Buttons that can also be dragged wait a little longer. */
export const VOICE_LONG_PRESS_DELAY_MS = 300
/** Within this time after speaking, a touch of the field is still the end of the press. */
export const VOICE_PRESS_FOCUS_SUPPRESS_MS = 300
