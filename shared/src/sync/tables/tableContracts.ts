/** What a synchronised record of each table must carry. */

import { ownValue } from '../rows/ownValue'
import {
  getSyncManifestEntry,
  SYNC_MANIFEST,
  type SyncManifestEntry,
  type SyncStrategy,
} from './manifest'
import { isProductAggregateTable, SYNC_TABLE_STRATEGIES } from './tableSets'

export interface SyncTableContract {
  readonly table: string
  readonly strategy: SyncStrategy
  readonly fkFields: readonly string[]
  readonly dateFields: readonly string[]
  readonly requiresTenantId: boolean
  readonly requiresEventSourcingFields: boolean
  readonly requiresEventTypeOnly: boolean
  readonly requiresBusinessId: boolean
  /** For information: the check of a record doesn't ask for a sort order. */
  readonly requiresSortOrder: boolean
  readonly entityKeyField?: 'billNo' | 'businessId'
  readonly mobilePullFields?: readonly string[]
}

/** Fields that hold the id of another row or of a user, in whatever table they occur. */
export const COMMON_FK_FIELDS = [
  'tenantId',
  'shopId',
  'userId',
  'customerId',
  'supplierId',
  'orderId',
  'productId',
  'skuId',
  'skuBusinessId',
  'productBusinessId',
  'locationId',
  'roleId',
  'memberLevelId',
  'categoryId',
  'brandId',
  'sizeId',
  'colorId',
  'paymentId',
  'receiptId',
  'exchangeId',
  'returnId',
  'checkId',
  'transferId',
  'originalOrderId',
  'originalDetailId',
  'operatedBy',
  'createdBy',
  'adjustedBy',
  'completedBy',
  'cancelledBy',
  'allocatedBy',
  'referenceId',
] as const

export const DATE_FIELDS_CAMEL = [
  'createdAt',
  'lastModified',
  'receiptDate',
  'paymentDate',
  'expenseDate',
  'flowDate',
  'checkDate',
  'billDate',
  'operatedAt',
  'occurredAt',
  'expiresAt',
  'deletedAt',
  'cancelledAt',
  'completedAt',
  'effectiveAt',
  'lastLoginAt',
  'birthday',
  'allocatedAt',
  'startedAt',
] as const
export const COMMON_DATE_FIELDS = DATE_FIELDS_CAMEL

export const TABLE_NAMES: readonly string[] = Object.keys(SYNC_TABLE_STRATEGIES)

export const DETAIL_TABLES_REQUIRING_SORT_ORDER: readonly string[] =
  Object.entries<SyncManifestEntry>(SYNC_MANIFEST)
    .filter(([, entry]) => entry.requiresSortOrder)
    .map(([table]) => table)

export const TABLE_CONTRACTS: Readonly<Record<string, SyncTableContract>> = Object.fromEntries(
  TABLE_NAMES.map((table) => [table, buildContract(table)]),
)

/** Throws for a table that is not synchronised: no contract can be built for it. */
export function getTableContract(table: string): SyncTableContract {
  return ownValue(TABLE_CONTRACTS, table) ?? buildContract(table)
}

function buildContract(table: string): SyncTableContract {
  const entry = getSyncManifestEntry(table)
  return {
    table,
    strategy: entry.strategy,
    fkFields: COMMON_FK_FIELDS,
    dateFields: COMMON_DATE_FIELDS,
    requiresTenantId: table !== 'tenants',
    requiresEventSourcingFields: entry.strategy === 'DOCUMENT_EVENT_SOURCED',
    requiresEventTypeOnly: isProductAggregateTable(table),
    requiresBusinessId: entry.entityKeyField === 'business_id',
    requiresSortOrder: entry.requiresSortOrder === true,
    ...(entry.entityKeyField && {
      entityKeyField: entry.entityKeyField === 'bill_no' ? 'billNo' : 'businessId',
    }),
    ...(entry.mobilePullFields && { mobilePullFields: entry.mobilePullFields }),
  }
}

export const resolveSyncTableContract = getTableContract

export function getFkFieldsForTable(table: string): readonly string[] {
  return getTableContract(table).fkFields
}

export function getDateFieldsForTable(table: string): readonly string[] {
  return getTableContract(table).dateFields
}
