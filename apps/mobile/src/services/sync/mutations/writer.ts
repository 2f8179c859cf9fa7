/** The writes of the synchronisation's repairs. They run no post-commit hooks: those would start the next run. */

import type { Database } from '@nozbe/watermelondb'
import type {
  ProjectionInvalidation,
  SyncMutationWidenHint,
} from '../../../database/projections/engine/types'
import { writeWithProjections } from '../../../database/projections/engine/writeContext'
import type { WithdrawalReason } from '../withdrawal'

export interface SyncMutationRun {
  /** Throws when the run must not write any more: it was aborted, or the database wiped. */
  guard(): void
  recordWidenHints(hint: SyncMutationWidenHint): void
  /** What the next commit has to compute anew besides its own rows. */
  projectionInvalidations(): readonly ProjectionInvalidation[]
  /** The first `count` invalidations have been committed. */
  acknowledgeWidenHints(count: number): void
  /** What the repair under way settles. */
  reason(): WithdrawalReason | undefined
  /** One repair after another: whatever work is given up in between was given up for this. */
  repairFor<Answer>(
    reason: WithdrawalReason | undefined,
    repair: () => Promise<Answer>,
  ): Promise<Answer>
}

const activeRuns = new WeakMap<Database, SyncMutationRun>()

export function getActiveSyncMutationRun(database: Database): SyncMutationRun | undefined {
  return activeRuns.get(database)
}

/** Several writes that belong together. A run within a run is part of the outer one. */
export async function runSyncMutationRun<Answer>(
  database: Database,
  work: () => Promise<Answer>,
  guard: () => void = () => {},
): Promise<Answer> {
  if (activeRuns.has(database)) return work()
  activeRuns.set(database, createRun(guard))
  try {
    return await work()
  } finally {
    activeRuns.delete(database)
  }
}

/** One database write, in which repairs may be committed. */
export function runSyncMutationWrite<Answer>(
  database: Database,
  work: () => Promise<Answer>,
): Promise<Answer> {
  return writeWithProjections(database, 'synchronisation', () => {
    getActiveSyncMutationRun(database)?.guard()
    return work()
  })
}

/** SKUs and products that a merge gave other business ids; outside of a run there is nothing to widen. */
export function recordSyncMutationWidenHints(
  database: Database,
  hint: SyncMutationWidenHint,
): void {
  getActiveSyncMutationRun(database)?.recordWidenHints(hint)
}

function createRun(guard: () => void): SyncMutationRun {
  let pending: readonly ProjectionInvalidation[] = []
  let present: WithdrawalReason | undefined
  return {
    guard,
    reason: () => present,
    async repairFor(reason, repair) {
      present = reason
      try {
        return await repair()
      } finally {
        present = undefined
      }
    },
    recordWidenHints({ tenantId, skuBusinessIds = [], productBusinessIds = [] }) {
      const scopes = [
        ...skuBusinessIds.map((id) => ({ type: 'sku' as const, id })),
        ...productBusinessIds.map((id) => ({ type: 'product' as const, id })),
      ]
      if (tenantId && scopes.length > 0) {
        pending = [...pending, { kind: 'inventory', tenantId, scopes }]
      }
    },
    projectionInvalidations: () => pending,
    acknowledgeWidenHints(count) {
      pending = pending.slice(count)
    },
  }
}
