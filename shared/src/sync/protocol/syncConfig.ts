/** How each table synchronises, as both ends look it up. */

import { ownValue } from '../rows/ownValue'
import { getOrderedSyncManifestTables, type SyncStrategy } from '../tables/manifest'
import { DEFAULT_SYNC_STRATEGY, SYNC_TABLE_STRATEGIES } from '../tables/tableSets'

export const TABLE_STRATEGIES = SYNC_TABLE_STRATEGIES
export const SYNC_ORDER: readonly string[] = getOrderedSyncManifestTables()

export interface SyncConfigStats {
  readonly totalTables: number
  readonly syncOrder: number
  readonly strategies: Readonly<Record<SyncStrategy, number>>
}

export function getSyncOrder(): readonly string[] {
  return SYNC_ORDER
}

export function getConfigStats(): SyncConfigStats {
  return {
    totalTables: Object.keys(TABLE_STRATEGIES).length,
    syncOrder: SYNC_ORDER.length,
    strategies: {
      LWW: getTablesByStrategy('LWW').length,
      APPEND_ONLY: getTablesByStrategy('APPEND_ONLY').length,
      DOCUMENT_EVENT_SOURCED: getTablesByStrategy('DOCUMENT_EVENT_SOURCED').length,
    },
  }
}

export function getTablesByStrategy(strategy: SyncStrategy): readonly string[] {
  return Object.keys(TABLE_STRATEGIES).filter((table) => getSyncStrategy(table) === strategy)
}

export function getSyncStrategy(table: string): SyncStrategy {
  return ownValue(TABLE_STRATEGIES, table) ?? DEFAULT_SYNC_STRATEGY
}

export function isLWWTable(table: string): boolean {
  return getSyncStrategy(table) === 'LWW'
}

/** Tables whose rows are only ever added: movements, money, logs. Documents have a question of their own. */
export function isEventSourcingTable(table: string): boolean {
  return getSyncStrategy(table) === 'APPEND_ONLY'
}

export function isDocumentEventSourcedTable(table: string): boolean {
  return getSyncStrategy(table) === 'DOCUMENT_EVENT_SOURCED'
}

/** Names of tables that older configurations carried and that nobody synchronises any more. */
const RETIRED_TABLES: readonly string[] = ['categories', 'expense_records']

export function validateConfig(
  strategies: Readonly<Record<string, SyncStrategy>> = TABLE_STRATEGIES,
): { readonly valid: boolean; readonly errors: readonly string[] } {
  const errors = Object.keys(strategies)
    .filter((table) => !SYNC_ORDER.includes(table) && !RETIRED_TABLES.includes(table))
    .map((table) => `Table ${table} is missing from SYNC_ORDER`)
  return { valid: errors.length === 0, errors }
}

export function compareTimestamps(
  local: number | null | undefined,
  remote: number | null | undefined,
): 'local' | 'remote' | 'same' {
  const ahead = (local ?? Number.NaN) - (remote ?? Number.NaN)
  if (ahead > 0) return 'local'
  return ahead < 0 ? 'remote' : 'same'
}

export function hasSequenceMismatch(
  local: { readonly sequence?: number | null | undefined },
  remote: { readonly sequence?: number | null | undefined },
): boolean {
  return (local.sequence ?? undefined) !== (remote.sequence ?? undefined)
}

export function getTableName(table: string): string {
  return table
}
