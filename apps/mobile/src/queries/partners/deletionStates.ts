/** Which customers and suppliers of documents are gone. */

import { groupBy } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import { combineLatest, distinctUntilChanged, map, type Observable, of } from 'rxjs'
import { observeFieldChunks$ } from '../../database/queries/liveChunks'

export interface PartnerRef {
  readonly tenantId: string
  readonly partnerTable: 'customers' | 'suppliers'
  readonly partnerId: string
}

/** By `partnerRefKey`. Whoever is missing here is not decided yet. */
export type PartnerDeletionStates = ReadonlyMap<string, boolean>

export const EMPTY_PARTNER_DELETION_STATES: PartnerDeletionStates = new Map()

export function partnerRefKey({ tenantId, partnerTable, partnerId }: PartnerRef): string {
  return JSON.stringify([tenantId, partnerTable, partnerId])
}

/** The same for the same partners, in whatever order and however often they are named. */
export function partnerRefsKey(refs: readonly PartnerRef[]): string {
  return JSON.stringify([...new Set(refs.filter(isNamed).map(partnerRefKey))].sort())
}

/** Once the device holds the whole business, a partner without a record is gone as well. */
export function observePartnerDeletionStates(
  database: Database,
  refs: readonly PartnerRef[],
  hasEverSynced: boolean,
): Observable<PartnerDeletionStates> {
  const groups = groupBy(
    refs.filter(isNamed),
    ({ tenantId, partnerTable }) => `${tenantId} ${partnerTable}`,
  )
  if (groups.size === 0) return of(EMPTY_PARTNER_DELETION_STATES)
  const states = [...groups.values()].map((group) => observeGroup(database, group, hasEverSynced))
  return combineLatest(states).pipe(
    map((entries) => new Map(entries.flat())),
    distinctUntilChanged(saySame),
  )
}

function observeGroup(
  database: Database,
  refs: readonly PartnerRef[],
  hasEverSynced: boolean,
): Observable<readonly (readonly [key: string, isDeleted: boolean])[]> {
  const [first] = refs
  if (!first) return of([])
  return observeFieldChunks$({
    database,
    table: first.partnerTable,
    fieldName: 'id',
    ids: refs.map(({ partnerId }) => partnerId),
    baseClauses: [Q.where('tenant_id', first.tenantId)],
    observeColumns: ['is_deleted'],
  }).pipe(
    map((rows) => {
      const deletedById = new Map(rows.map(({ id, isDeleted }) => [id, isDeleted]))
      return refs.flatMap((ref) => {
        const isDeleted = deletedById.get(ref.partnerId) ?? (hasEverSynced || undefined)
        return isDeleted === undefined ? [] : [[partnerRefKey(ref), isDeleted] as const]
      })
    }),
  )
}

/** Documents without a partner refer to nobody. */
function isNamed({ tenantId, partnerId }: PartnerRef): boolean {
  return tenantId !== '' && partnerId !== ''
}

function saySame(previous: PartnerDeletionStates, next: PartnerDeletionStates): boolean {
  return (
    previous.size === next.size &&
    [...next].every(([key, isDeleted]) => previous.get(key) === isDeleted)
  )
}
