/** Longer than a busy phone leaves between two reports of one throw. */
const REST_MS = 180

/** Tells the rows of a list when it has come to rest, for work that nobody misses while it is thrown. */
export class ListRest {
  #timer: ReturnType<typeof setTimeout> | undefined
  readonly #waiting = new Set<() => void>()

  get isMoving(): boolean {
    return this.#timer !== undefined
  }

  handleScroll(): void {
    clearTimeout(this.#timer)
    this.#timer = setTimeout(() => this.#rest(), REST_MS)
  }

  /** At once unless the list moves. Answers with how to call it off. */
  whenAtRest(run: () => void): () => void {
    if (!this.isMoving) {
      run()
      return () => undefined
    }
    this.#waiting.add(run)
    return () => {
      this.#waiting.delete(run)
    }
  }

  /** The list is gone, and with it all that waited. */
  close(): void {
    clearTimeout(this.#timer)
    this.#timer = undefined
    this.#waiting.clear()
  }

  #rest(): void {
    this.#timer = undefined
    const due = [...this.#waiting]
    this.#waiting.clear()
    for (const run of due) run()
  }
}
