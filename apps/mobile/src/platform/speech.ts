/** Turns speech into text with what the device has for it. */

export interface SpeechTake {
  /** Ends the take; what was heard comes with `onEnd`. */
  readonly finish: () => void
  /** Ends it at once. Nothing comes any more. */
  readonly drop: () => void
}

export interface SpeechEvents {
  readonly onEnd: (text: string) => void
  /** Without the right to the microphone, or cut off: what was heard till then may be half a number. */
  readonly onFailure: (reason: string) => void
}

export type StartListening = (events: SpeechEvents) => SpeechTake

/** Undefined where nothing can listen. On phones there is nothing yet. */
export function findSpeechRecogniser(): StartListening | undefined {
  return undefined
}
