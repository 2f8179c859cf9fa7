import { serveOthers, TURN } from '../serveOthers'

const MANY = 1_000

/** Between the steps of a large push others are served; a sale needs no pause. */
export async function pauseAfterMany(rows: readonly unknown[]): Promise<void> {
  if (rows.length > MANY) await serveOthers()
}

/** As `map`, with others served meanwhile. */
export async function mapInTurns<Item, Result>(
  items: Iterable<Item>,
  map: (item: Item) => Result,
): Promise<readonly Result[]> {
  const results: Result[] = []
  let start = performance.now()
  for (const item of items) {
    results.push(map(item))
    if (performance.now() - start < TURN) continue
    await serveOthers()
    start = performance.now()
  }
  return results
}
