/** All modules tell what happens, and so do the objects that those of Expo make. */

type Listener = (event: unknown) => void

export class Emitter {
  readonly #listeners = new Map<string, Set<Listener>>()

  addListener(event: string, listener: Listener) {
    const listeners = this.#listeners.get(event) ?? new Set()
    this.#listeners.set(event, listeners.add(listener))
    return { remove: () => listeners.delete(listener) }
  }

  emit(event: string, payload?: unknown): void {
    for (const listener of this.#listeners.get(event) ?? []) listener(payload)
  }
}
