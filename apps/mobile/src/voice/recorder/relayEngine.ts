/** Sends speech to the business's server, which has it recognised. */

import {
  type AsrRelayClientMessage,
  asrRelayServerMessageSchema,
} from '@corvane/shared/recognition'
import type { Recording, StartRecording } from '../../platform/microphone'
import type { SpeechEvents, StartListening } from '../../platform/speech'

export interface RelayAccess {
  readonly url: string
  readonly token: string
  readonly shopId?: string | undefined
}

/** The server takes no longer messages. */
const MOST_BYTES = 4_000

/**
 * Access is read anew for each take, at the same time as the recording starts, so no words are
 * lost while it loads.
 */
export function createRelay(
  record: StartRecording,
  readAccess: () => Promise<RelayAccess>,
): StartListening {
  return (events) => new RelayedTake(record, events, readAccess())
}

/**
 * One take, from the first sound to a single outcome. Sounds queue until the server says 'ready'
 * and go out directly from then on; the first of final text, error or closed socket ends it.
 */
class RelayedTake {
  readonly #events: SpeechEvents
  readonly #recording: Promise<Recording>
  /** Spoken before the server was ready. */
  #waiting: ArrayBuffer[] | undefined = []
  #socket: WebSocket | undefined
  /**
   * Set only after the recording has stopped, so that 'end' isn't sent while sounds may still
   * come.
   */
  #hasEnded = false
  #isOver = false

  constructor(record: StartRecording, events: SpeechEvents, access: Promise<RelayAccess>) {
    this.#events = events
    this.#recording = record((sound) => this.#hear(sound))
    // Connects only when both are there. If either fails, the take fails with that error as its
    // reason.
    Promise.all([access, this.#recording]).then(
      ([known]) => this.#connect(known),
      (error: unknown) => this.#fail(String(error)),
    )
  }

  async finish(): Promise<void> {
    try {
      const recording = await this.#recording
      await recording.stop()
    } catch {
      // Whoever could not record has said so.
      return
    }
    this.#hasEnded = true
    // While sounds still wait, 'end' would overtake them; #catchUp sends it after them instead.
    if (!this.#waiting) this.#send({ type: 'end' })
  }

  drop(): void {
    // Must come before the socket is closed: onclose then finds the take over and reports no
    // failure.
    this.#isOver = true
    this.#recording.then(
      (recording) => recording.drop(),
      () => {},
    )
    this.#socket?.close()
  }

  #connect({ url, token, shopId }: RelayAccess): void {
    // A drop while access was being read found no socket to close, so none may be opened now.
    if (this.#isOver) return
    const socket = new WebSocket(url)
    this.#socket = socket
    socket.onopen = () => this.#send({ type: 'start', token, shopId })
    socket.onerror = () => this.#fail('relay')
    socket.onclose = () => this.#fail('relay')
    socket.onmessage = ({ data }) => {
      // A message that doesn't fit the schema leaves this undefined and is passed over.
      const message = asrRelayServerMessageSchema.safeParse(JSON.parse(String(data))).data
      if (message?.type === 'error') this.#fail(message.code)
      if (message?.type === 'ready') this.#catchUp()
      if (message?.type === 'final') this.#end(() => this.#events.onEnd(message.text))
    }
  }

  #hear(sound: ArrayBuffer): void {
    if (this.#waiting) this.#waiting.push(sound)
    else this.#sendSound(sound)
  }

  #catchUp(): void {
    const waiting = this.#waiting ?? []
    // Undefined marks the server as ready: from here #hear sends directly and finish sends 'end'
    // itself.
    this.#waiting = undefined
    for (const sound of waiting) this.#sendSound(sound)
    if (this.#hasEnded) this.#send({ type: 'end' })
  }

  #sendSound(sound: ArrayBuffer): void {
    // The last piece may be shorter, as slice stops at the end of the buffer; an empty sound sends
    // nothing.
    for (let start = 0; start < sound.byteLength; start += MOST_BYTES) {
      this.#socket?.send(sound.slice(start, start + MOST_BYTES))
    }
  }

  #send(message: AsrRelayClientMessage): void {
    this.#socket?.send(JSON.stringify(message))
  }

  #fail(reason: string): void {
    this.#end(() => this.#events.onFailure(reason))
  }

  #end(tell: () => void): void {
    if (this.#isOver) return
    // Frees microphone and socket before telling, and marks the take as over, so onEnd and
    // onFailure together are called at most once.
    this.drop()
    tell()
  }
}
