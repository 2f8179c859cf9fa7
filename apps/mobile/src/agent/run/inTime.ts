/** The server gives up on its model before. */
const PATIENCE_MS = 30_000

/** Fails when nothing comes for too long: the user can't tell waiting from forgotten. */
export async function* inTime<Event>(events: AsyncIterable<Event>): AsyncGenerator<Event> {
  const iterator = events[Symbol.asyncIterator]()
  for (;;) {
    let timer: ReturnType<typeof setTimeout> | undefined
    const silence = new Promise<never>((_, reject) => {
      timer = setTimeout(() => reject(new Error('No answer in time')), PATIENCE_MS)
    })
    const next = await Promise.race([iterator.next(), silence]).finally(() => clearTimeout(timer))
    if (next.done) return
    yield next.value
  }
}
