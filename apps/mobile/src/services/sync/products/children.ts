/** Finds out which SKUs and supplier prices of two products are the same, before the products become one. */

import {
  buildSkuSupplierIdentityKey,
  isActiveIncomingSyncRecord,
  readSyncRecordField,
} from '@corvane/shared/sync'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { latestByTenant } from '../../../database/queries/versionedRows'
import type { ConflictRow } from '../orders/conflictRows'
import { readColumn } from '../orders/keys'
import { fetchUnsyncedRecords } from '../orders/unsyncedRows'
import { type IdentityMerge, readBusinessId } from './cases'
import type { ProductAggregateBinding } from './productBindings'
import type { ReplacedIds } from './rewire'
import { readServerHeads } from './upsert'

/** The same thing, as it was entered here and as the server has it. */
export interface Twins {
  readonly own: Model
  readonly server: ConflictRow
}

export interface ChildMatches {
  /** What both products have. */
  readonly matched: ReplacedIds
  readonly twins: readonly Twins[]
  /** What only the local one has. */
  readonly unmatched: readonly Model[]
}

/** `skus` are those matched before: a supplier's price is the same if it is for the same SKU. */
export async function matchLocalAggregateChildren(
  database: Database,
  binding: ProductAggregateBinding,
  merge: IdentityMerge,
  skus: ReplacedIds,
): Promise<ChildMatches> {
  const { tenantId, localBusinessId } = merge
  const { table, fkColumn } = binding
  const children = await fetchUnsyncedRecords(database, table, fkColumn, localBusinessId, tenantId)
  const canonical = await loadCanonicalChildIndex(database, binding, merge)
  const matched = new Map<string, string>()
  const twins: Twins[] = []
  const unmatched: Model[] = []
  for (const own of children) {
    const businessId = readColumn(own, 'business_id')
    const server = canonical.get(dedupeKeyOf(own._raw, binding, skus))
    if (server && readBusinessId(server) !== businessId) {
      matched.set(businessId, readBusinessId(server))
      twins.push({ own, server })
    } else unmatched.push(own)
  }
  return { matched, twins, unmatched }
}

/** By what makes two of them the same. Deleted ones are left out: nothing may be sold under them. */
async function loadCanonicalChildIndex(
  database: Database,
  binding: ProductAggregateBinding,
  { tenantId, canonicalBusinessId, serverRecord }: IdentityMerge,
): Promise<ReadonlyMap<string, ConflictRow>> {
  const { table, fkColumn } = binding
  const isOfProduct = Q.where(fkColumn, canonicalBusinessId)
  const stored = await latestByTenant(database, table, tenantId, isOfProduct).fetch()
  const sent = readServerHeads(serverRecord)[table].filter(isActiveIncomingSyncRecord)
  const rows = [...sent, ...stored.map(({ _raw }): ConflictRow => _raw)]
  const keyed = rows.map((row) => [dedupeKeyOf(row, binding), row] as const)
  return new Map(keyed.filter(([key]) => key !== ''))
}

function dedupeKeyOf(
  row: ConflictRow,
  { dedupeKey }: ProductAggregateBinding,
  skus: ReplacedIds = new Map(),
): string {
  if (dedupeKey === 'sku') return readSyncRecordField(row, 'sku')
  const supplierId = readSyncRecordField(row, 'supplier_id', 'supplierId')
  if (dedupeKey === 'supplier_id') return supplierId
  const sku = readSyncRecordField(row, 'sku_business_id', 'skuBusinessId')
  return buildSkuSupplierIdentityKey(skus.get(sku) ?? sku, supplierId)
}
