/** Turns speech into text with what the phone has for it. */

import { joinPhrases } from '@corvane/shared/recognition'
import { requireOptionalNativeModule } from 'expo'
import { Platform } from 'react-native'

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

interface SpeechModuleEvents {
  readonly result: (event: {
    readonly isFinal: boolean
    readonly results: readonly { readonly transcript: string }[]
  }) => void
  readonly error: (event: { readonly error: string }) => void
  readonly end: () => void
}

interface SpeechModule {
  readonly addListener: <Name extends keyof SpeechModuleEvents>(
    name: Name,
    listener: SpeechModuleEvents[Name],
  ) => { readonly remove: () => void }
  readonly isRecognitionAvailable: () => boolean
  /** For the microphone and, on iPhones, for the recogniser. Asks the user the first time. */
  readonly requestPermissionsAsync: () => Promise<{ readonly granted: boolean }>
  readonly start: (options: {
    readonly lang: string
    readonly interimResults: boolean
    readonly continuous: boolean
    /** Where the phone can: on iPhones, and on some others since Android 13. */
    readonly addsPunctuation: boolean
  }) => void
  readonly stop: () => void
  readonly abort: () => void
}

/** Undefined where nothing can listen: the host was built without the module, or the phone has no recogniser. */
export function findSpeechRecogniser(): StartListening | undefined {
  recogniser ??= { start: openRecogniser() }
  return recogniser.start
}

/** Asked for once: every text field wants to know, and the phone has to look through its applications. */
let recogniser: { readonly start: StartListening | undefined } | undefined

function openRecogniser(): StartListening | undefined {
  const speech = requireOptionalNativeModule<SpeechModule>('ExpoSpeechRecognition')
  // Each iPhone has one, which calls itself unavailable while there is no network.
  const canHear = speech && (Platform.OS === 'ios' || speech.isRecognitionAvailable())
  return canHear ? (events) => listen(speech, events) : undefined
}

/** A phone always has a microphone; whether it may be used is another question. */
export async function hasMicrophone(): Promise<boolean> {
  return true
}

/** Some recognisers never answer when the finger leaves too soon. */
const LONGEST_ANSWER_MS = 10_000

function listen(speech: SpeechModule, { onEnd, onFailure }: SpeechEvents): SpeechTake {
  // Each pause ends a sentence; the take goes on.
  const sentences: string[] = []
  let unfinished = ''
  let isListening = true
  let limit: ReturnType<typeof setTimeout> | undefined
  const listeners = [
    speech.addListener('result', ({ isFinal, results }) => {
      const heard = results[0]?.transcript ?? ''
      if (isFinal) sentences.push(heard)
      unfinished = isFinal ? '' : heard
    }),
    // Not always followed by an end. Silence is no failure: nothing was said.
    speech.addListener('error', ({ error }) => {
      if (error !== 'no-speech') fail(error)
    }),
    speech.addListener('end', () => {
      forget()
      onEnd(joinPhrases([...sentences, unfinished]))
    }),
  ]
  const forget = () => {
    isListening = false
    clearTimeout(limit)
    for (const listener of listeners) listener.remove()
  }
  const fail = (reason: string) => {
    forget()
    onFailure(reason)
  }
  let isOver = false
  const begin = async () => {
    const { granted } = await speech.requestPermissionsAsync()
    // The finger may have left the button to answer the question.
    if (granted && !isOver) {
      speech.start({
        lang: 'zh-CN',
        interimResults: true,
        continuous: true,
        addsPunctuation: true,
      })
      return
    }
    if (!granted) return fail('not-allowed')
    forget()
    onEnd('')
  }
  begin().catch((error: unknown) => fail(String(error)))
  return {
    finish: () => {
      isOver = true
      if (!isListening) return
      speech.stop()
      limit = setTimeout(() => {
        fail('no-answer')
        speech.abort()
      }, LONGEST_ANSWER_MS)
    },
    drop: () => {
      isOver = true
      forget()
      speech.abort()
    },
  }
}
