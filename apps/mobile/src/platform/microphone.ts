/** Records speech for a recogniser elsewhere. */

export interface Recording {
  /** Waits until the last of it has been handed over. */
  readonly stop: () => Promise<void>
  readonly drop: () => void
}

export type StartRecording = (onSound: (sound: ArrayBuffer) => void) => Promise<Recording>

/** Phones have recognisers of their own. Undefined where nothing can be recorded. */
export function findSpeechRecorder(): StartRecording | undefined {
  return undefined
}
