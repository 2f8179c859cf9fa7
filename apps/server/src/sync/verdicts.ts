/** What becomes of pushed rows. */

import {
  buildRejectedMutationConflict,
  namesIn,
  namesOf,
  type SyncConflict,
  type SyncReplay,
} from '@corvane/shared/sync'
import type { Fault } from './faults'
import { asSent, type PushedRow } from './rows/pushedRows'
import type { Write } from './rows/storedRows'

export interface Verdict {
  readonly writes?: readonly Write[]
  /** Rows that are not stored: they stay unsent on the device. */
  readonly held?: readonly PushedRow[]
  readonly conflicts?: readonly SyncConflict[]
  readonly replays?: readonly SyncReplay[]
}

/** The server has these rows already. */
export const NOTHING_NEW: Verdict = {}

/** The device takes its change back and shows what the server has. */
export function rejectRow(
  row: PushedRow,
  { code, message, field }: Fault,
  context?: Readonly<Record<string, unknown>>,
): SyncConflict {
  return buildRejectedMutationConflict({
    table: row.table,
    recordId: row.id,
    operation: row.operation,
    code,
    message,
    field,
    context,
    serverRecord: row.stored,
  })
}

/**
 * What is not stored in this push though others may refer to it. They wait as well: the device joins or withdraws
 * what was refused, points them elsewhere and sends them again.
 */
export interface HeldThings {
  add(rows: readonly PushedRow[]): void
  isNamedBy(row: PushedRow): boolean
  /** Of those, what was to be removed and stays. */
  isKept(row: PushedRow): boolean
}

export function createHeldThings(earlier?: HeldThings): HeldThings {
  const names = new Set<string>()
  const kept = new Set<string>()
  return {
    add: (rows) => {
      for (const row of rows) {
        const { next, stored } = row
        // A refused edit leaves the thing itself in place, a refused deletion what stands on it.
        if (stored && (next.isDeleted !== true || stored.isDeleted === true)) continue
        for (const name of namesOf(asSent(row))) {
          names.add(name)
          if (stored) kept.add(name)
        }
      }
    },
    isNamedBy: (row) => earlier?.isNamedBy(row) || isOneNamed(row, names),
    isKept: (row) => earlier?.isKept(row) || isOneNamed(row, kept),
  }
}

function isOneNamed(row: PushedRow, names: ReadonlySet<string>): boolean {
  return names.size > 0 && namesIn(asSent(row)).some((name) => names.has(name))
}
