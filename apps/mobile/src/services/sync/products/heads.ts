/**
 * A product, each SKU and each supplier price has one row in force, its head, known on every device by its
 * business id. Heads are changed in place; older files may hold several of one.
 */

import { groupBy } from '@corvane/shared/records'
import { isProductAggregateTable } from '@corvane/shared/sync'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { fetchByTenantAndFieldChunks } from '../../../database/queries/chunks'
import type { ConflictRow } from '../orders/conflictRows'
import { readColumn } from '../orders/keys'

export interface ProductHeadKey {
  readonly tenantId: string
  readonly businessId: string
}

export function productHeadGroupKey(tenantId: string, businessId: string): string {
  return `${tenantId} ${businessId}`
}

export function productHeadGroupKeyOf(row: Model): string {
  return productHeadGroupKey(readColumn(row, 'tenant_id'), readColumn(row, 'business_id'))
}

export function readIncomingHeadKey(record: ConflictRow): ProductHeadKey | undefined {
  const tenantId = record.tenant_id ?? record.tenantId
  const businessId = record.business_id ?? record.businessId
  if (typeof tenantId !== 'string' || typeof businessId !== 'string') return undefined
  return businessId === '' ? undefined : { tenantId, businessId }
}

/** By their group key. Deleted products keep their head and are among them. */
export async function collectLocalProductHeads(
  database: Database,
  table: string,
  tenantId: string,
  businessIds: readonly string[],
): Promise<ReadonlyMap<string, readonly Model[]>> {
  const heads = await fetchByTenantAndFieldChunks(
    database,
    table,
    tenantId,
    'business_id',
    businessIds,
    [Q.where('is_latest', true)],
  )
  return groupBy(heads, productHeadGroupKeyOf)
}

export async function resolveLocalProductHead(
  database: Database,
  table: string,
  { tenantId, businessId }: ProductHeadKey,
): Promise<Model | undefined> {
  if (!isProductAggregateTable(table)) {
    throw new Error(
      `[ProductHead] resolveLocalProductHead only applies to product aggregate tables, got ${table}`,
    )
  }
  const heads = await collectLocalProductHeads(database, table, tenantId, [businessId])
  const rows = heads.get(productHeadGroupKey(tenantId, businessId))
  return rows && pickProductHeadWinner(rows)
}

/** What was entered here outlives what the server can send again; then the latest change counts. */
export function pickProductHeadWinner<Row extends Model>(rows: readonly Row[]): Row {
  const [first, ...others] = rows
  if (!first) throw new Error('[ProductHead] pickProductHeadWinner requires at least one row')
  return others.reduce((winner, row) => (isStronger(row, winner) ? row : winner), first)
}

function isStronger(row: Model, winner: Model): boolean {
  const difference =
    statusRank(winner) - statusRank(row) || lastModifiedOf(row) - lastModifiedOf(winner)
  return difference > 0 || (difference === 0 && row.id > winner.id)
}

function statusRank({ syncStatus }: Model): number {
  if (syncStatus === 'created' || syncStatus === 'deleted') return 0
  return syncStatus === 'updated' ? 1 : 2
}

function lastModifiedOf(row: Model): number {
  return Number(row._getRaw('last_modified')) || 0
}
