/** What the ordinary repair of an intent leaves open is cleared away with ever wider means. */

export type CleanupRung =
  /** The intent's own rows become the server's. */
  | 'L2'
  /** So do the documents tied to them. */
  | 'L3'
  /** Everything unsent is given up: only the user may do that. */
  | 'L4'

interface Cleanable {
  readonly earliestCleanupRung: CleanupRung
}

const RANKS: Readonly<Record<CleanupRung, number>> = { L2: 2, L3: 3, L4: 4 }

export function rungRank(rung: CleanupRung): number {
  return RANKS[rung]
}

export function allowsCleanupAtRung(decision: Cleanable, rung: CleanupRung): boolean {
  return rungRank(rung) >= rungRank(decision.earliestCleanupRung)
}

export function allowsIntentCleanup(decision: Cleanable): boolean {
  return allowsCleanupAtRung(decision, 'L2')
}
