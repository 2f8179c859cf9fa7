/** The one recorder of the application. Whoever holds a voice control speaks into it until letting go. */

import type { AsrEvent, CLOUD_ASR_ENGINE } from '@corvane/shared/recognition'
import { createStore } from 'zustand/vanilla'
import type { SpeechTake, StartListening } from '../../platform/speech'

export interface SpeechEngine {
  /** Some write numbers and codes themselves: their text is treated differently. */
  readonly name: 'system' | 'typed' | typeof CLOUD_ASR_ENGINE
  readonly listen: StartListening
}

export interface SpeechEngines {
  readonly choose: (preferCloudAsr: boolean) => Promise<SpeechEngine>
  /** For a take that could not be heard. */
  readonly typed: SpeechEngine
}

export interface RecorderView {
  /** Until the take's text has been handed out, also when the engine ended before. */
  readonly isRecording: boolean
  readonly recordingOwnerId: string | undefined
  readonly bannerPhase: 'idle' | 'recording' | 'transcribing'
  readonly bannerTargetLabel: string
}

type Heard =
  | { readonly kind: 'text'; readonly text: string }
  | { readonly kind: 'failed'; readonly reason: string }

interface Take {
  readonly ownerId: string
  engine?: SpeechEngine
  speech?: SpeechTake
  heard?: Promise<Heard>
  limit?: ReturnType<typeof setTimeout>
  isDropped: boolean
  readonly dropped: Promise<undefined>
  readonly drop: () => void
}

/** Nobody dictates longer; a button that got stuck does. */
const LONGEST_TAKE_MS = 60_000

const SILENT: RecorderView = {
  isRecording: false,
  recordingOwnerId: undefined,
  bannerPhase: 'idle',
  bannerTargetLabel: '',
}

export class VoiceRecorder {
  readonly view = createStore<RecorderView>(() => SILENT)
  readonly #engines: SpeechEngines
  #take: Take | undefined
  #lastEvent: AsrEvent | undefined

  constructor(engines: SpeechEngines) {
    this.#engines = engines
  }

  /** False when somebody else speaks, or when the take was dropped before it began. */
  async startVoiceRecording(
    ownerId: string,
    targetLabel = '',
    preferCloudAsr = false,
  ): Promise<boolean> {
    if (this.#take) return false
    const take = openTake(ownerId)
    this.#take = take
    this.#lastEvent = undefined
    this.view.setState({
      isRecording: true,
      recordingOwnerId: ownerId,
      bannerPhase: 'recording',
      bannerTargetLabel: targetLabel,
    })
    try {
      const engine = await this.#engines.choose(preferCloudAsr)
      if (take.isDropped) return false
      this.#listen(take, engine)
      take.limit = setTimeout(() => take.speech?.finish(), LONGEST_TAKE_MS)
      return true
    } catch (error) {
      this.#forget(take)
      throw error
    }
  }

  /** Waits for the last words. A take that ended by itself still has its text; one that was dropped has none. */
  async stopVoiceRecording(ownerId: string): Promise<string> {
    const take = this.#take
    if (take?.ownerId !== ownerId) return ''
    let heard = await this.#finish(take)
    // Half a sentence could sell twenty for twenty-five: the user writes it instead.
    if (heard?.kind === 'failed' && !isTakenAway(heard.reason)) {
      this.#listen(take, this.#engines.typed)
      heard = await this.#finish(take)
    }
    this.#forget(take)
    if (heard?.kind !== 'text') return ''
    this.#lastEvent = { text: heard.text, engine: take.engine?.name }
    return heard.text
  }

  /** What was heard last, until somebody speaks again. */
  getLastFinalAsrEventSnapshot(): AsrEvent | undefined {
    return this.#lastEvent
  }

  /** Its control has gone from the screen: nobody would take the text. */
  dropTakeOf(ownerId: string): void {
    if (this.#take?.ownerId === ownerId) this.#drop(this.#take)
  }

  /** The application went into the background, where nobody agreed to be heard. What is being written stays. */
  stopListening(): void {
    if (this.#take && this.#take.engine?.name !== 'typed') this.#drop(this.#take)
  }

  #listen(take: Take, engine: SpeechEngine): void {
    take.engine = engine
    take.heard = new Promise((resolve) => {
      take.speech = engine.listen({
        onEnd: (text) => resolve({ kind: 'text', text }),
        onFailure: (reason) => resolve({ kind: 'failed', reason }),
      })
    })
  }

  #finish(take: Take): Promise<Heard | undefined> {
    const bannerPhase = take.engine?.name === 'typed' ? 'idle' : 'transcribing'
    this.view.setState({ bannerPhase })
    take.speech?.finish()
    return Promise.race([take.heard, take.dropped])
  }

  #drop(take: Take): void {
    take.speech?.drop()
    take.drop()
    this.#forget(take)
  }

  #forget(take: Take): void {
    clearTimeout(take.limit)
    if (this.#take !== take) return
    this.#take = undefined
    this.view.setState(SILENT)
  }
}

function openTake(ownerId: string): Take {
  let drop = () => {}
  const dropped = new Promise<undefined>((resolve) => {
    drop = () => {
      take.isDropped = true
      resolve(undefined)
    }
  })
  const take: Take = { ownerId, isDropped: false, dropped, drop: () => drop() }
  return take
}

/** A phone call has the microphone now, and the user's ear. */
export function isTakenAway(reason: string): boolean {
  return reason === 'aborted' || reason === 'interrupted'
}
