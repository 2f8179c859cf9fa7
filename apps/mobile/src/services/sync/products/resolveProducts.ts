/*
 * Sorts conflicts into cases, settles these in order and sums up the result as one outcome. A
 * conflict without a case is not tried but goes straight to the errors, next to the messages of
 * the steps that failed.
 */
import type { SyncConflict } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { normalizeError } from '../../../database/normalizeError'
import { createLogger } from '../../../log/logger'
import { readRecordId } from '../intents/group/records'
import { concludeRepairs, type IntentOutcome } from '../intents/outcome'
import { planAllProductConflicts } from './cases'
import { resolveIdentityMerge, resolveProductHeadServerWins } from './steps'

const log = createLogger('ProductConflictAutoResolver')

/** Settles conflicts about products one after another: where one fails, the others are still put right. */
export async function resolveProductConflicts(
  database: Database,
  conflicts: readonly SyncConflict[],
): Promise<IntentOutcome> {
  const cases = planAllProductConflicts(conflicts)
  // Compared by identity, which works because each case carries the very conflict object that was
  // passed in.
  const known = new Set<SyncConflict>(cases.map(({ rawConflict }) => rawConflict))
  const errors = conflicts
    .filter((conflict) => !known.has(conflict))
    .map(({ type, table }) => `No repair of products settles ${type} on ${table}`)
  const recordIds: string[] = []
  // One at a time and in the planned order: a SKU's merge has to find the rows as its product's
  // merge left them.
  for (const found of cases) {
    try {
      if (found.kind === 'ServerWinsProductHead')
        await resolveProductHeadServerWins(database, found)
      else await resolveIdentityMerge(database, found)
      // Reached only when the step has not thrown, so a failed conflict never counts as settled.
      recordIds.push(readRecordId(found.rawConflict))
    } catch (error) {
      const { message } = normalizeError(error)
      errors.push(message)
      log.error('[AUTO-RESOLVE] Product conflict was not settled', { message })
    }
  }
  const complaint = 'product resolver did not handle conflict'
  const failureReason = 'product_resolve_failed'
  return concludeRepairs(conflicts, { recordIds, errors, failureReason, complaint })
}
