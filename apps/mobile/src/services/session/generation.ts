/**
 * Counts the changes of the session. Who waits for the network or for storage compares afterwards: when the
 * count has moved, another session has begun or this one has ended, and the late answer changes nothing.
 */

let generation = 0

export function bumpAuthSessionGeneration(): number {
  generation += 1
  return generation
}

export function getAuthSessionGeneration(): number {
  return generation
}

export function isAuthSessionGenerationCurrent(seen: number): boolean {
  return seen === generation
}
