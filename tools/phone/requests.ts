/** Requests of the application to its server. */

import type { Device } from './device'
import { Emitter } from './emitter'

type Head = Readonly<{ method: string; headers: [string, string][] }>

export function fetchModule({ realm, state }: Device) {
  class NativeResponse extends Emitter {
    answer = new Response()
    received = new Uint8Array()

    get _rawHeaders() {
      return realm.give([...this.answer.headers])
    }
    get status() {
      return this.answer.status
    }
    async text() {
      return new TextDecoder().decode(this.received)
    }
    /** All of it: the whole answer is here before the application hears of it. */
    async startStreaming() {
      return this.received
    }
  }

  class NativeRequest extends Emitter {
    readonly #abort = new AbortController()

    constructor(readonly response: NativeResponse) {
      super()
    }
    async start(url: string, { method, headers }: Head, body: Uint8Array | null) {
      if (!state.isOnline) throw new Error('Unable to resolve host')
      const { signal } = this.#abort
      const init = { method, headers: [...headers], signal, ...(body && { body }) }
      this.response.answer = await fetch(url, init as RequestInit)
      this.response.received = new Uint8Array(await this.response.answer.arrayBuffer())
    }
    cancel() {
      this.#abort.abort()
    }
  }

  return { NativeRequest, NativeResponse }
}
