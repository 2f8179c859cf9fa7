import { setImmediate } from 'node:timers/promises'

const MANY = 1_000

/** Between the steps of a large push others are served; a sale needs no pause. */
export async function pauseAfterMany(rows: readonly unknown[]): Promise<void> {
  if (rows.length > MANY) await setImmediate()
}
