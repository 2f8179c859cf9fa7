import type { SyncConflict } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { normalizeError } from '../../../database/normalizeError'
import { createLogger } from '../../../log/logger'
import { readRecordId } from '../intents/records'
import { type ProductConflictCase, planAllProductConflicts } from './cases'
import type { RepairPhase } from './heads'
import { resolveIdentityMerge, resolveProductHeadServerWins } from './steps'

export interface ProductResolverResult {
  readonly resolved: number
  readonly failed: number
  readonly errors: readonly string[]
  readonly handledRecordIds: readonly string[]
}

const log = createLogger('ProductConflictAutoResolver')

/** Settles conflicts about products one after another: where one fails, the others are still put right. */
export class ProductConflictAutoResolver {
  readonly #database: Database

  constructor(database: Database) {
    this.#database = database
  }

  async resolveAll(
    conflicts: readonly SyncConflict[],
    phase: RepairPhase,
  ): Promise<ProductResolverResult> {
    const cases = planAllProductConflicts(conflicts, phase)
    const known = new Set<SyncConflict>(cases.map(({ rawConflict }) => rawConflict))
    const errors = conflicts
      .filter((conflict) => !known.has(conflict))
      .map(({ type, table }) => `No repair of products settles ${type} on ${table}`)
    const handledRecordIds: string[] = []
    for (const found of cases) {
      try {
        await this.#settle(found)
        handledRecordIds.push(readRecordId(found.rawConflict))
      } catch (error) {
        const { message } = normalizeError(error)
        errors.push(message)
        log.error('[AUTO-RESOLVE] Product conflict was not settled', { message })
      }
    }
    const { length: resolved } = handledRecordIds
    return { resolved, failed: errors.length, errors, handledRecordIds }
  }

  #settle(found: ProductConflictCase): Promise<void> {
    return found.kind === 'ServerWinsProductHead'
      ? resolveProductHeadServerWins(this.#database, found)
      : resolveIdentityMerge(this.#database, found)
  }
}
