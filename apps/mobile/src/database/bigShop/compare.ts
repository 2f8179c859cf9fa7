/** Measures the application's work beside the least that SQLite itself needs for the same. */

import type { Measurement } from '../../../../../tools/bench'

export type Comparison = Pick<Measurement, 'value' | 'details'>

export async function compare(
  rounds: number,
  work: (round: number) => Promise<unknown>,
  bareWork: (round: number) => Promise<unknown>,
  pauseMs = 0,
): Promise<Comparison> {
  // All rounds of the work come before the first bare one, so the bare side meets whatever the
  // work left in the database.
  const times = await milliseconds(rounds, work, pauseMs)
  const bareTimes = await milliseconds(rounds, bareWork, pauseMs)
  const slowest = Math.max(...times).toFixed(1)
  const details = `bare SQL ${median(bareTimes).toFixed(1)}; slowest of ${rounds}: ${slowest}`
  return { value: median(times), details }
}

async function milliseconds(
  rounds: number,
  work: (round: number) => Promise<unknown>,
  pauseMs: number,
): Promise<readonly number[]> {
  const times: number[] = []
  for (let round = 0; round < rounds; round++) {
    // The pause lies before the clock starts, so it isn't counted.
    await new Promise((resolve) => setTimeout(resolve, pauseMs))
    const start = performance.now()
    await work(round)
    times.push(performance.now() - start)
  }
  return times
}

export function median(times: readonly number[]): number {
  // Sorts a copy, as sorting changes the array itself, and compares as numbers, since the default
  // goes by text.
  const sorted = [...times].sort((one, other) => one - other)
  // Of an even count this is the upper middle: the 11th of 20.
  return sorted[Math.floor(sorted.length / 2)] ?? Number.NaN
}
