/** The questions that the manifest answers about a table, worked out once at load. */

import { ownValue } from '../rows/ownValue'
import {
  type DocumentVoidedRule,
  EXTRA_PUSH_DENY_TABLES,
  getSyncManifestEntry,
  type ReversedFlowVoidedRule,
  type SettlementDirection,
  SYNC_MANIFEST,
  type SyncEntityKeyField,
  type SyncEntityType,
  type SyncManifestEntry,
  type SyncQueryScope,
  type SyncStrategy,
  type TerminalEventPermission,
} from './manifest'

export const SYNC_BATCH_SIZE = 1000
export const SYNC_MAX_RETRIES = 3
/** Taken for a table without a manifest entry. */
export const DEFAULT_SYNC_STRATEGY: SyncStrategy = 'LWW'

export interface DetailTableLink {
  readonly detailTable: string
  /** The field of a detail row that holds its header's id. */
  readonly fkField: string
}

type ByTable<Value> = Readonly<Record<string, Value>>

const ENTRIES: readonly (readonly [string, SyncManifestEntry])[] = Object.entries(SYNC_MANIFEST)

export const SYNC_TABLE_STRATEGIES: ByTable<SyncStrategy> = mapTables((entry) => entry.strategy)

export const PUSH_GUARDED_BY_SHOP_TABLES: ReadonlySet<string> = new Set(
  tablesWhere((entry) => entry.pushGuardScope === 'shop'),
)

export const DEFAULT_SHOP_FILTERED_QUERY_TABLES: ReadonlySet<string> = new Set(
  tablesWhere((entry) => entry.defaultQueryScope === 'shop'),
)

export const OPTIONAL_SHOP_FILTERED_QUERY_TABLES: ReadonlySet<string> = new Set(
  tablesWhere((entry) => entry.defaultQueryScope === 'optional_shop'),
)

export const DOCUMENT_EVENT_SOURCED_HEADER_TABLES: ReadonlySet<string> = new Set(
  tablesWhere((entry) => entry.documentRole === 'header'),
)

export const DOCUMENT_EVENT_SOURCED_DETAIL_TABLES: ReadonlySet<string> = new Set(
  tablesWhere((entry) => entry.documentRole === 'detail'),
)

export const EVENT_SOURCED_TABLE_LIST: readonly string[] = tablesWhere(
  (entry) => entry.strategy === 'DOCUMENT_EVENT_SOURCED',
)
export const EVENT_SOURCED_TABLES: ReadonlySet<string> = new Set(EVENT_SOURCED_TABLE_LIST)

export const PRODUCT_AGGREGATE_TABLE_LIST: readonly string[] = tablesWhere(
  (entry) => entry.entityType === 'product',
)
export const PRODUCT_AGGREGATE_TABLES: ReadonlySet<string> = new Set(PRODUCT_AGGREGATE_TABLE_LIST)
export const PRODUCT_AGGREGATE_CHILD_TABLE_LIST: readonly string[] =
  PRODUCT_AGGREGATE_TABLE_LIST.filter((table) => table !== 'products')

/** Tables whose rows carry a sequence and a latest flag. */
export const VERSIONED_ROW_TABLE_LIST: readonly string[] = [
  ...EVENT_SOURCED_TABLE_LIST,
  ...PRODUCT_AGGREGATE_TABLE_LIST,
]
export const VERSIONED_ROW_TABLES: ReadonlySet<string> = new Set(VERSIONED_ROW_TABLE_LIST)

export const CANONICAL_NAME_MERGE_TABLES: ReadonlySet<string> = new Set(
  tablesWhere((entry) => entry.canonicalNameMerge === true),
)

export const SYNC_ENTITY_KEY_FIELD_MAP: ByTable<SyncEntityKeyField> = mapTables(
  (entry) => entry.entityKeyField,
)

export const DOCUMENT_VOIDED_RULES: ByTable<DocumentVoidedRule> = mapTables(
  (entry) => entry.documentVoidedRule,
)

export const SETTLEMENT_ALLOCATION_ORDER_TABLE_DIRECTION: ByTable<SettlementDirection> = mapTables(
  (entry) => entry.linkedSettlementDirection,
)
export const SETTLEMENT_ALLOCATION_ORDER_TABLE_LIST: readonly string[] = Object.keys(
  SETTLEMENT_ALLOCATION_ORDER_TABLE_DIRECTION,
)
export const SETTLEMENT_ALLOCATION_ORDER_TABLES: ReadonlySet<string> = new Set(
  SETTLEMENT_ALLOCATION_ORDER_TABLE_LIST,
)

export const DOCUMENT_TERMINAL_EVENT_TYPES: ReadonlySet<string> = new Set(
  ENTRIES.flatMap(([, entry]) => entry.terminalEventTypes ?? []),
)

export const TERMINAL_CANCEL_IDEMPOTENT_HEADER_TABLES: ReadonlySet<string> = new Set(
  tablesWhere((entry) => entry.terminalCancelIdempotent === true),
)

export const DOCUMENT_TERMINAL_EVENT_PERMISSIONS: ByTable<
  Readonly<Record<string, TerminalEventPermission>>
> = mapTables((entry) => entry.terminalEventPermission)

export const SYNC_PUSH_DENY_TABLES: ReadonlySet<string> = new Set([
  ...tablesWhere((entry) => entry.pushDenied === true),
  ...EXTRA_PUSH_DENY_TABLES,
])

export const HEADER_DETAIL_TABLE_MAP: ByTable<readonly DetailTableLink[]> = detailTablesByHeader()

export const DETAIL_HEADER_TABLE_MAP: ByTable<string> = mapTables((entry) => entry.headerTable)

export const DOCUMENT_CANCEL_SIDE_EFFECT_REFERENCE_TYPES: ByTable<ByTable<readonly string[]>> =
  mapTables((entry) => entry.cancelSideEffectReferenceTypes)

export function requiresShopPushGuard(table: string): boolean {
  return PUSH_GUARDED_BY_SHOP_TABLES.has(table)
}

export function getDefaultQueryScope(table: string): SyncQueryScope {
  return getSyncManifestEntry(table).defaultQueryScope
}

export function isDocumentEventSourcedHeaderTable(table: string): boolean {
  return DOCUMENT_EVENT_SOURCED_HEADER_TABLES.has(table)
}

export function isDocumentEventSourcedDetailTable(table: string): boolean {
  return DOCUMENT_EVENT_SOURCED_DETAIL_TABLES.has(table)
}

export function isEventSourcedTable(table: string): boolean {
  return EVENT_SOURCED_TABLES.has(table)
}

export function isProductAggregateTable(table: string): boolean {
  return PRODUCT_AGGREGATE_TABLES.has(table)
}

export function isVersionedRowTable(table: string): boolean {
  return VERSIONED_ROW_TABLES.has(table)
}

export function isCanonicalNameMergeTable(table: string): boolean {
  return CANONICAL_NAME_MERGE_TABLES.has(table)
}

export function isSettlementAllocationOrderTable(table: string): boolean {
  return SETTLEMENT_ALLOCATION_ORDER_TABLES.has(table)
}

export function supportsTerminalCancelIdempotency(table: string): boolean {
  return TERMINAL_CANCEL_IDEMPOTENT_HEADER_TABLES.has(table)
}

export function getEntityKeyFieldForTable(table: string): SyncEntityKeyField {
  const field = ownValue(SYNC_ENTITY_KEY_FIELD_MAP, table)
  if (!field) throw new Error(`[sync] Missing entity key field mapping for table: ${table}`)
  return field
}

export function getEntityTypeForTable(table: string): SyncEntityType {
  const { entityType } = getSyncManifestEntry(table)
  if (!entityType) throw new Error(`[sync] Missing entity type mapping for table: ${table}`)
  return entityType
}

export function getDocumentVoidedRule(table: string): DocumentVoidedRule | undefined {
  return ownValue(DOCUMENT_VOIDED_RULES, table)
}

export function getReversedFlowVoidedRule(table: string): ReversedFlowVoidedRule | undefined {
  const rule = getDocumentVoidedRule(table)
  return rule?.kind === 'reversedFlow' ? rule : undefined
}

export function getSettlementAllocationDirectionForOrderTable(
  table: string,
): SettlementDirection | undefined {
  return ownValue(SETTLEMENT_ALLOCATION_ORDER_TABLE_DIRECTION, table)
}

export function isTerminalDocumentEventType(eventType: string | null | undefined): boolean {
  return eventType ? DOCUMENT_TERMINAL_EVENT_TYPES.has(eventType.trim()) : false
}

/** Asked with the header's table; see `normalizeDocumentHeaderTable`. */
export function getTerminalEventPermission(
  headerTable: string,
  eventType: string | null | undefined,
): TerminalEventPermission | undefined {
  const permissions = ownValue(DOCUMENT_TERMINAL_EVENT_PERMISSIONS, headerTable)
  return permissions && eventType ? ownValue(permissions, eventType.trim()) : undefined
}

export function getDetailTablesForHeader(table: string): readonly DetailTableLink[] {
  return ownValue(HEADER_DETAIL_TABLE_MAP, table) ?? []
}

export function getHeaderTableForDetail(table: string): string | undefined {
  return ownValue(DETAIL_HEADER_TABLE_MAP, table)
}

/** The header's table for a detail table, any other table unchanged. */
export function normalizeDocumentHeaderTable(table: string): string {
  return getHeaderTableForDetail(table) ?? table
}

export function getDocumentCancelSideEffectReferenceTypes(
  table: string,
): ByTable<readonly string[]> {
  return (
    ownValue(DOCUMENT_CANCEL_SIDE_EFFECT_REFERENCE_TYPES, normalizeDocumentHeaderTable(table)) ?? {}
  )
}

/** One transfer writes movements for both shops, whichever of them pushes. */
export function isCrossShopTransferStockMovement(
  table: string,
  record: Readonly<Record<string, unknown>>,
): boolean {
  if (table !== 'stock_movements') return false
  if (record.type !== 'transfer_in' && record.type !== 'transfer_out') return false
  const referenceType = record.referenceType ?? record.reference_type
  return (
    referenceType === 'inventory_transfer' || referenceType === 'inventory_transfer_cancellation'
  )
}

function tablesWhere(matches: (entry: SyncManifestEntry) => boolean): string[] {
  return ENTRIES.filter(([, entry]) => matches(entry)).map(([table]) => table)
}

function mapTables<Value>(read: (entry: SyncManifestEntry) => Value | undefined): ByTable<Value> {
  const values: Record<string, Value> = {}
  for (const [table, entry] of ENTRIES) {
    const value = read(entry)
    if (value !== undefined) values[table] = value
  }
  return values
}

function detailTablesByHeader(): ByTable<readonly DetailTableLink[]> {
  const links: Record<string, DetailTableLink[]> = {}
  for (const [detailTable, { headerTable, fkField }] of ENTRIES) {
    if (!headerTable || !fkField) continue
    links[headerTable] = [...(links[headerTable] ?? []), { detailTable, fkField }]
  }
  return links
}
