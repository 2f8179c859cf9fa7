/** Takes in writing what can't be heard: in a loud shop, or where no microphone or recogniser is. */

import { createStore } from 'zustand/vanilla'
import type { SpeechEngine } from './recorder'

export interface WrittenSpeechRequest {
  /** What is asked for, like 语音开单. */
  readonly title: string
  /** Nothing when the user thinks better of it. */
  readonly onAnswer: (text: string) => void
}

/** Undefined while nobody asks. */
export const writtenSpeech = createStore<{ readonly request?: WrittenSpeechRequest }>(() => ({}))

export function askInWriting(title: string): Promise<string> {
  writtenSpeech.getState().request?.onAnswer('')
  return new Promise((resolve) => {
    const request: WrittenSpeechRequest = {
      title,
      onAnswer: (text) => {
        withdraw(request)
        resolve(text.trim())
      },
    }
    writtenSpeech.setState({ request })
  })
}

/** Opens once the button is let go: under a finger nobody can write. */
export function createTypedEngine(readTitle: () => string): SpeechEngine {
  return {
    name: 'typed',
    listen: ({ onEnd }) => {
      let request: WrittenSpeechRequest | undefined
      return {
        finish: () => {
          if (request) return
          void askInWriting(readTitle()).then(onEnd)
          request = writtenSpeech.getState().request
        },
        drop: () => request && withdraw(request),
      }
    },
  }
}

function withdraw(request: WrittenSpeechRequest): void {
  if (writtenSpeech.getState().request === request) writtenSpeech.setState({}, true)
}
