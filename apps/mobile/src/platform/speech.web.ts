/*
 * Listens with the browser's own speech recognition and offers the same functions as the phone's
 * side. A take starts at once; results and errors are only noted, and the text or the failure is
 * handed over when the browser reports the end. Finishing asks for that end, dropping silences it.
 */
import { joinPhrases } from '@corvane/shared/recognition'
import type {
  hasMicrophone as hasMicrophoneOnDevices,
  findSpeechRecogniser as onDevices,
  SpeechEvents,
  StartListening,
} from './speech'

/** As browsers have it; not all do, and some under their own name. */
interface Recognition {
  lang: string
  continuous: boolean
  onresult: ((event: { readonly results: Iterable<Iterable<Alternative>> }) => void) | null
  onerror: ((event: { readonly error: string }) => void) | null
  onend: (() => void) | null
  start(): void
  stop(): void
  abort(): void
}

interface Alternative {
  readonly transcript: string
}

export const findSpeechRecogniser: typeof onDevices = (): StartListening | undefined => {
  const Recogniser: (new () => Recognition) | undefined =
    Reflect.get(globalThis, 'SpeechRecognition') ??
    Reflect.get(globalThis, 'webkitSpeechRecognition')
  // Each take gets a recogniser of its own, so a late event of a dropped one can't reach the next.
  return Recogniser && ((events) => listen(new Recogniser(), events))
}

export const hasMicrophone: typeof hasMicrophoneOnDevices = async () => {
  // Pages without a secure connection have no devices.
  const devices = (await navigator.mediaDevices?.enumerateDevices()) ?? []
  return devices.some(({ kind }) => kind === 'audioinput')
}

function listen(recognition: Recognition, { onEnd, onFailure }: SpeechEvents) {
  let heard = ''
  let failure: string | undefined
  let isDropped = false
  recognition.lang = 'zh-CN'
  recognition.continuous = true
  recognition.onresult = ({ results }) => {
    // Each event carries the results of the whole take, so the text is rebuilt, not appended to.
    heard = joinPhrases([...results].map(([best]) => best?.transcript ?? ''))
  }
  recognition.onerror = ({ error }) => {
    failure = error
  }
  recognition.onend = () => {
    // An aborted recogniser still reports its end, and a dropped take must stay silent.
    if (isDropped) return
    // Silence is no failure: nothing was said.
    if (failure && failure !== 'no-speech') onFailure(failure)
    else onEnd(heard)
  }
  recognition.start()
  return {
    finish: () => recognition.stop(),
    drop: () => {
      isDropped = true
      recognition.abort()
    },
  }
}
