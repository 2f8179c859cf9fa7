export interface Listeners<Arguments extends readonly unknown[]> {
  /** The answer takes the listener out again. */
  readonly subscribe: (listener: (...news: Arguments) => void) => () => void
  readonly tell: (...news: Arguments) => void
}

/** Whoever wants to hear of something, until they have heard enough. */
export function createListeners<Arguments extends readonly unknown[] = []>(): Listeners<Arguments> {
  const listeners = new Set<(...news: Arguments) => void>()
  return {
    subscribe: (listener) => {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    tell: (...news) => {
      // One of them may end another.
      for (const listener of [...listeners]) listener(...news)
    },
  }
}
