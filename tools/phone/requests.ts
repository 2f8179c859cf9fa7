/** Requests of the application to its server. */

import type { Device } from './device'
import { Emitter } from './emitter'

interface Head {
  readonly method: string
  readonly headers: [string, string][]
}

export function fetchModule({ realm, state }: Device) {
  class NativeResponse extends Emitter {
    head = new Response()
    body = new Uint8Array()

    get _rawHeaders() {
      return realm.give([...this.head.headers])
    }
    get status() {
      return this.head.status
    }
    async text() {
      return new TextDecoder().decode(this.body)
    }
  }

  class NativeRequest extends Emitter {
    readonly #abort = new AbortController()
    readonly #response: NativeResponse

    constructor(response: NativeResponse) {
      super()
      this.#response = response
    }
    async start(url: string, { method, headers }: Head, body: Uint8Array | null) {
      if (!state.isOnline) throw new Error('Unable to resolve host')
      const { signal } = this.#abort
      const init = { method, headers: [...headers], signal, ...(body && { body }) }
      this.#response.head = await fetch(url, init as RequestInit)
      this.#response.body = new Uint8Array(await this.#response.head.arrayBuffer())
      return this.#response
    }
    cancel() {
      this.#abort.abort()
    }
  }

  return { NativeRequest, NativeResponse }
}
