/** Which tables a device can hold at its schema version, and what it pulls again after an upgrade. */

import { ownValue } from '../rows/ownValue'
import {
  getOrderedSyncManifestTables,
  isSyncTable,
  SYNC_MANIFEST,
  type SyncManifestEntry,
} from './manifest'
import {
  NULLABLE_CATALOG_PRICE_SCHEMA_VERSION,
  PACK_UNIT_SCHEMA_VERSION,
  PIECE_PRICE_SCHEMA_VERSION,
  PRODUCT_LWW_COLLAPSE_SCHEMA_VERSION,
  SUPPLIER_PACK_PRICE_SCHEMA_VERSION,
} from './schemaMilestones'
import { PRODUCT_AGGREGATE_TABLE_LIST } from './tableSets'

/** What the local database reports when it was migrated since the last pull. */
export interface PullMigrationSummary {
  /** The schema version before the migration. */
  readonly from?: number | undefined
  readonly tables: readonly string[]
  readonly columns: readonly { readonly table: string; readonly columns: readonly string[] }[]
}

/** Code kept for devices that will one day be too old to synchronise. */
export interface SyncCompatSunset {
  readonly id: string
  /** Once the minimum supported version reaches this, the code can go. */
  readonly obsoleteAtSchemaVersion: number
  readonly deleteRecipe: readonly string[]
}

export const MIN_SUPPORTED_MOBILE_SCHEMA_VERSION = PIECE_PRICE_SCHEMA_VERSION

export const SYNC_COMPAT_SUNSETS: readonly SyncCompatSunset[] = [
  {
    id: 'product-lww-stale-row-id-absorb',
    obsoleteAtSchemaVersion: PRODUCT_LWW_COLLAPSE_SCHEMA_VERSION,
    deleteRecipe: [
      'The receiving side applies a pushed product row to the head when their ids differ, and logs it: refuse such a row as "rejected_mutation" instead.',
      'The device merges duplicate product heads after a pull: turn that into an assertion with a metric, it should find none.',
    ],
  },
]

/** Tables to pull again in full once a database has crossed the version. */
export const SCHEMA_VERSION_MIGRATION_FULL_BACKFILL: Readonly<Record<number, readonly string[]>> = {
  [NULLABLE_CATALOG_PRICE_SCHEMA_VERSION]: ['products', 'product_skus'],
  [PACK_UNIT_SCHEMA_VERSION]: [
    'products',
    'product_skus',
    'product_unit_conversions',
    'sales_order_details',
    'purchase_order_details',
    'purchase_return_details',
    'sales_exchange_out_details',
    'sales_exchange_return_details',
    'inventory_check_details',
    'inventory_transfer_details',
    'stock_movements',
  ],
  [SUPPLIER_PACK_PRICE_SCHEMA_VERSION]: ['product_suppliers', 'product_sku_suppliers'],
  [PIECE_PRICE_SCHEMA_VERSION]: PRODUCT_AGGREGATE_TABLE_LIST,
  [PRODUCT_LWW_COLLAPSE_SCHEMA_VERSION]: PRODUCT_AGGREGATE_TABLE_LIST,
}

export const SYNC_TABLE_MOBILE_MIN_SCHEMA_VERSION: Readonly<Record<string, number>> =
  Object.fromEntries(
    Object.entries<SyncManifestEntry>(SYNC_MANIFEST).map(([table, entry]) => [
      table,
      entry.mobileMinSchemaVersion ?? 1,
    ]),
  )

export function isMobileSchemaVersionSupported(version?: number): boolean {
  return Number.isFinite(version) && Number(version) >= MIN_SUPPORTED_MOBILE_SCHEMA_VERSION
}

export function listExpiredSyncCompat(
  minSupportedVersion: number = MIN_SUPPORTED_MOBILE_SCHEMA_VERSION,
): SyncCompatSunset[] {
  return SYNC_COMPAT_SUNSETS.filter(
    (sunset) => sunset.obsoleteAtSchemaVersion <= minSupportedVersion,
  )
}

export function getSyncTableMobileMinSchemaVersion(table: string): number {
  return ownValue(SYNC_TABLE_MOBILE_MIN_SCHEMA_VERSION, table) ?? 1
}

export function isSyncTableSupportedForMobileSchemaVersion(
  table: string,
  schemaVersion: number,
): boolean {
  return getSyncTableMobileMinSchemaVersion(table) <= schemaVersion
}

export function getSyncTablesForMobileSchemaVersion(schemaVersion: number): string[] {
  return getOrderedSyncManifestTables().filter((table) =>
    isSyncTableSupportedForMobileSchemaVersion(table, schemaVersion),
  )
}

/** The given names that a device at this version synchronises; others never reach a query. */
export function whitelistMigrationSyncTables(
  tables: readonly string[],
  schemaVersion: number,
): string[] {
  return tables.filter((table) => isPulledAtVersion(table, schemaVersion))
}

/** The tables that a migrated device pulls from the start, whatever its cursor says. */
export function resolveMigrationFullBackfillTables(
  migration: Partial<PullMigrationSummary> | null | undefined,
  toVersion: number,
): string[] {
  const { from, tables = [], columns = [] } = migration ?? {}
  const extended = columns.map(({ table }) => table)
  return [...new Set([...tables, ...extended, ...backfillBetween(from, toVersion)])]
}

/** The part of a migration that matters for a pull at this version, if any does. */
export function filterMigrationForSyncPull(
  migration: PullMigrationSummary | null | undefined,
  schemaVersion: number,
): PullMigrationSummary | undefined {
  if (!migration) return undefined
  const tables = whitelistMigrationSyncTables(migration.tables, schemaVersion)
  const columns = migration.columns
    .filter(({ table }) => isPulledAtVersion(table, schemaVersion))
    .map((added) => ({ table: added.table, columns: [...added.columns] }))
  const matters =
    tables.length > 0 ||
    columns.length > 0 ||
    backfillBetween(migration.from, schemaVersion).length > 0
  return matters ? { from: migration.from, tables, columns } : undefined
}

function isPulledAtVersion(table: string, schemaVersion: number): boolean {
  return isSyncTable(table) && isSyncTableSupportedForMobileSchemaVersion(table, schemaVersion)
}

function backfillBetween(from: number | undefined, toVersion: number): string[] {
  if (from === undefined) return []
  return Object.entries(SCHEMA_VERSION_MIGRATION_FULL_BACKFILL)
    .filter(([version]) => from < Number(version) && Number(version) <= toVersion)
    .flatMap(([, tables]) => tables)
}
