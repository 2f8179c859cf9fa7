import type { SyncConflict } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { normalizeError } from '../../../database/normalizeError'
import { createLogger } from '../../../log/logger'
import { readRecordId } from '../intents/records'
import type { ResolverResult } from '../orders/resolverResult'
import { planAllProductConflicts } from './cases'
import { resolveIdentityMerge, resolveProductHeadServerWins } from './steps'

const log = createLogger('ProductConflictAutoResolver')

/** Settles conflicts about products one after another: where one fails, the others are still put right. */
export async function resolveProductConflicts(
  database: Database,
  conflicts: readonly SyncConflict[],
): Promise<ResolverResult> {
  const cases = planAllProductConflicts(conflicts)
  const known = new Set<SyncConflict>(cases.map(({ rawConflict }) => rawConflict))
  const errors = conflicts
    .filter((conflict) => !known.has(conflict))
    .map(({ type, table }) => `No repair of products settles ${type} on ${table}`)
  const handledRecordIds: string[] = []
  for (const found of cases) {
    try {
      if (found.kind === 'ServerWinsProductHead')
        await resolveProductHeadServerWins(database, found)
      else await resolveIdentityMerge(database, found)
      handledRecordIds.push(readRecordId(found.rawConflict))
    } catch (error) {
      const { message } = normalizeError(error)
      errors.push(message)
      log.error('[AUTO-RESOLVE] Product conflict was not settled', { message })
    }
  }
  return { resolved: handledRecordIds.length, failed: errors.length, errors, handledRecordIds }
}
