import { setImmediate } from 'node:timers/promises'

const MANY = 1_000

/** Between the steps of a large push others are served; a sale needs no pause. */
export async function pauseAfterMany(rows: readonly unknown[]): Promise<void> {
  if (rows.length > MANY) await setImmediate()
}

/** In milliseconds, what one thing may take of a thread that serves everybody. */
const TURN = 20

/** As `map`, with others served meanwhile. */
export async function mapInTurns<Item, Result>(
  items: readonly Item[],
  map: (item: Item) => Result,
): Promise<readonly Result[]> {
  const results: Result[] = []
  let start = performance.now()
  for (const item of items) {
    results.push(map(item))
    if (performance.now() - start < TURN) continue
    await setImmediate()
    start = performance.now()
  }
  return results
}
