import { setImmediate } from 'node:timers/promises'

/** In milliseconds, what one thing may take of a thread that serves everybody. */
export const TURN = 20
/** More than a pull needs. When nobody waits, they take a tenth of a millisecond. */
const MOST_ROUNDS = 50

/**
 * Between two steps of something large, others get as much time as a step takes. With a single round of the thread,
 * whoever pulls would wait for such a step after each question to the database.
 */
export async function serveOthers(): Promise<void> {
  const end = performance.now() + TURN
  for (let round = 0; round < MOST_ROUNDS && performance.now() < end; round += 1) {
    await setImmediate()
  }
}
