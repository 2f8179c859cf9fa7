/** The shops between which goods are moved. Deleted and closed ones are there too: old transfers name them. */

import { compareByCodeUnits } from '@corvane/shared/records'
import { type Database, Q, type Query } from '@nozbe/watermelondb'
import { map, type Observable, of } from 'rxjs'
import { recordsOf, type Shop } from '../database/models'
import { observeRows } from '../database/objectLayer/liveQueries'
import { fetchFields } from '../database/queries/fields'

export interface TransferShop {
  readonly id: string
  readonly tenantId: string
  readonly name: string
  readonly status: string
  readonly isDeleted: boolean
}

export function observeTransferShops(
  database: Database,
  tenantId: string,
): Observable<readonly TransferShop[]> {
  if (tenantId === '') return of([])
  // The named columns are those a TransferShop shows beside its ids. A field added to it needs its
  // column here too, or changes of it could go untold.
  return observeRows([shopsOf(database, tenantId)], ['name', 'status', 'is_deleted']).pipe(
    map((shops) => shops.map(toTransferShop).sort(byName)),
  )
}

export async function readTransferShops(
  database: Database,
  tenantId: string,
): Promise<readonly TransferShop[]> {
  if (tenantId === '') return []
  const fields = ['id', 'tenantId', 'name', 'status', 'isDeleted'] as const
  // sort works in place, so it is given a copy of the fetched list.
  return [...(await fetchFields(shopsOf(database, tenantId), fields))].sort(byName)
}

/**
 * Both reads share this query, so they can't differ in which shops they take.
 */
function shopsOf(database: Database, tenantId: string): Query<Shop> {
  return recordsOf(database, 'shops').query(Q.where('tenant_id', tenantId))
}

/**
 * Copies the values out of the model, which WatermelonDB changes in place on an update: a list
 * already given out keeps the old name.
 */
function toTransferShop({ id, tenantId, name, status, isDeleted }: Shop): TransferShop {
  return { id, tenantId, name, status, isDeleted }
}

function byName(a: TransferShop, b: TransferShop): number {
  return compareByCodeUnits(a.name, b.name)
}
