/** One take of speech: begins when a button is held, and gives its text when the button is let go. */

import type { SpeechTake, StartListening } from '../../platform/speech'

export type TakeResult =
  | { readonly kind: 'text'; readonly text: string }
  | { readonly kind: 'failed'; readonly reason: string }

/** Nobody dictates longer; a button that got stuck does. */
const LONGEST_TAKE_MS = 60_000

export class VoiceRecorder {
  readonly #listen: StartListening
  #take: SpeechTake | undefined
  #result: Promise<TakeResult> | undefined
  #limit: ReturnType<typeof setTimeout> | undefined

  constructor(listen: StartListening) {
    this.#listen = listen
  }

  start(): void {
    if (this.#result) return
    this.#result = new Promise((resolve) => {
      this.#take = this.#listen({
        onEnd: (text) => resolve({ kind: 'text', text }),
        onFailure: (reason) => resolve({ kind: 'failed', reason }),
      })
    })
    this.#limit = setTimeout(() => this.#take?.finish(), LONGEST_TAKE_MS)
  }

  /** Waits for the last words. A take that ended by itself still has its text. Nothing without a take. */
  async stop(): Promise<TakeResult | undefined> {
    const result = this.#result
    this.#take?.finish()
    const heard = await result
    // Dropped meanwhile, or another take has begun.
    if (this.#result !== result) return undefined
    this.#forget()
    return heard
  }

  /** The application went into the background or the screen was left: nobody agreed to be heard there. */
  drop(): void {
    this.#take?.drop()
    this.#forget()
  }

  #forget(): void {
    clearTimeout(this.#limit)
    this.#take = undefined
    this.#result = undefined
  }
}
