import type { ProjectionKind } from './types'

/** Runs the rebuilds of one kind one after another, and none while somebody holds them. */
export class RebuildQueue {
  readonly #last = new Map<ProjectionKind, Promise<unknown>>()
  readonly #running = new Set<Promise<void>>()
  readonly #pauses = new Set<Promise<void>>()

  run(kind: ProjectionKind, rebuild: () => Promise<void>): Promise<void> {
    const turn = (this.#last.get(kind) ?? Promise.resolve()).then(() => this.#start(rebuild))
    this.#last.set(
      kind,
      turn.catch(() => {}),
    )
    return turn
  }

  /** Answers when no rebuild runs any more, with the function that lets the waiting ones go on. */
  async pause(): Promise<() => void> {
    let end = () => {}
    const pause = new Promise<void>((resolve) => {
      end = resolve
    })
    this.#pauses.add(pause)
    await Promise.allSettled(this.#running)
    return () => {
      this.#pauses.delete(pause)
      end()
    }
  }

  async #start(rebuild: () => Promise<void>): Promise<void> {
    while (this.#pauses.size > 0) await Promise.all(this.#pauses)
    const running = rebuild()
    this.#running.add(running)
    try {
      await running
    } finally {
      this.#running.delete(running)
    }
  }
}
