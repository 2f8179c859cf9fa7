/**
 * The server names a refused row and says why. Which product or document it belongs to, the local row tells.
 */

import {
  isProductRejectedMutation,
  type RejectedMutationConflict,
  readProductAggregateBusinessId,
  readSyncRecordField,
  resolveRejectedMutationIntentScope,
} from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { findOptionalById } from '../../../../database/queries/versionedRows'
import type { ConflictRow } from '../../orders/conflictRows'
import { isOrderTable } from '../../orders/keys'
import { buildConflictKey, buildSingleConflictIntent, type ConflictIntent } from './records'

export async function buildRejectedMutationIntent(
  database: Database,
  received: RejectedMutationConflict,
): Promise<ConflictIntent> {
  // Completing comes before the scope is chosen, because the product or bill number found in the
  // local row ends up in the aggregate key.
  const conflict = await completeConflict(database, received)
  const intent = buildIntentOfScope(conflict)
  const localFacts = {
    ...intent.localFacts,
    isRejectedMutation: true,
    rejectionCode: conflict.code,
    rejectedOperation: conflict.operation,
  }
  return { ...intent, localFacts }
}

function buildIntentOfScope(conflict: RejectedMutationConflict): ConflictIntent {
  const scope = resolveRejectedMutationIntentScope(conflict)
  // The resolved kind and key are written onto the conflict since buildSingleConflictIntent reads
  // them from there. No document kind is passed, so a refused document counts as a plain order and
  // sets no merged kind flag.
  if (scope.kind !== 'lww') {
    const { kind, entityKey } = scope
    return buildSingleConflictIntent({ ...conflict, entityType: kind, entityKey })
  }
  const { table, recordId } = conflict
  // The key has the same form as in buildLwwIdentity, so a refusal of row li joins a duplicate
  // reported for li.
  return {
    kind: 'lww',
    aggregateKey: `lww:${table}:${recordId}`,
    conflictKeys: [buildConflictKey(conflict)],
    conflicts: [conflict],
    localFacts: { localId: recordId },
    serverFacts: {},
    dirtyScope: { kind: 'lww', table, localId: recordId, serverId: recordId },
  }
}

async function completeConflict(
  database: Database,
  conflict: RejectedMutationConflict,
): Promise<RejectedMutationConflict> {
  // A conflict that already names its product or document needs no look at the database.
  if (conflict.entityKey?.value) return conflict
  if (isProductRejectedMutation(conflict)) return completeProductConflict(database, conflict)
  const row = await findLocalRow(database, conflict)
  if (!isOrderTable(conflict.table)) {
    // What a flow or log entry belongs to, only the row itself says.
    return { ...conflict, localRecord: row ?? conflict.localRecord }
  }
  const billNo = readSyncRecordField(row, 'bill_no', 'billNo')
  // The row is gone or has no number. The conflict goes on as it came, and the intent falls back
  // to the record id.
  if (billNo === '') return conflict
  const tenantId = readSyncRecordField(row, 'tenant_id', 'tenantId')
  // The tenant goes into localRecord because readTenantId looks there first. A row of tenant t
  // with SO1 thus gets orderBill:sales_orders:t:SO1, the key under which other conflicts of that
  // order are grouped.
  return {
    ...conflict,
    entityType: 'order',
    entityKey: { field: 'bill_no', value: billNo },
    localRecord: {
      ...conflict.localRecord,
      id: conflict.recordId,
      tenant_id: tenantId,
      bill_no: billNo,
    },
  }
}

async function completeProductConflict(
  database: Database,
  conflict: RejectedMutationConflict,
): Promise<RejectedMutationConflict> {
  const { table, localRecord } = conflict
  // The record that came with the conflict is preferred; the database is read only if that record
  // does not name its product.
  const isNamed = readProductAggregateBusinessId(table, localRecord) !== ''
  const row = isNamed ? localRecord : await findLocalRow(database, conflict)
  const businessId = readProductAggregateBusinessId(table, row)
  if (businessId === '') return conflict
  const tenantId = readSyncRecordField(row, 'tenant_id', 'tenantId')
  // From here on business_id is the product's, even for a SKU: a row with business_id sku and
  // product_business_id shirt carries shirt in both. The local record is therefore no faithful
  // copy of the row.
  return {
    ...conflict,
    entityType: 'product',
    entityKey: { field: 'business_id', value: businessId },
    localRecord: {
      ...localRecord,
      id: conflict.recordId,
      tenant_id: tenantId,
      tenantId,
      business_id: businessId,
      businessId,
      product_business_id: businessId,
      productBusinessId: businessId,
    },
  }
}

async function findLocalRow(
  database: Database,
  { table, recordId }: RejectedMutationConflict,
): Promise<ConflictRow | undefined> {
  // The table name comes with the conflict, so a table that this device's schema lacks counts as a
  // row not found.
  if (!Object.hasOwn(database.schema.tables, table)) return undefined
  const record = await findOptionalById(database.get(table), recordId)
  // A shallow copy, so that changing a field of the result does not change the model's own raw
  // record.
  return record && { ...record._raw }
}
