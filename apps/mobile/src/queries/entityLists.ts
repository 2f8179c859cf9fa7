/** Live lists of customers, suppliers, tags and the like, by what is typed or said to find them. */

import type { SearchInputSource } from '@corvane/shared/recognition'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { type Observable, of, shareReplay, switchMap, tap } from 'rxjs'
import { observeRows } from '../database/objectLayer/liveQueries'
import { uniqueBy } from '../database/projections/unique'
import { fetchRecordsInOrder } from '../database/queries/chunks'
import { liveByTenant } from '../database/queries/liveRows'
import { latestByTenant } from '../database/queries/versionedRows'
import type { RecordOf } from '../database/recordClass'
import { registerSessionCache } from '../services/session/sessionCaches'
import { isPartnerMasterEntity, recallPartnersByLoosePinyin } from './partners/search'
import { QueryBuilder } from './search/queryBuilder'
import { SEARCH_CONFIGS, type SearchConfig, type SearchEntity } from './search/searchConfigs'
import { SharedStreams } from './sharedStreams'

export type EntityListOptions<Entity extends SearchEntity> = ListOptions &
  (Entity extends LongEntity ? { readonly limit: number } : unknown)

export type EntityRecord<Entity extends SearchEntity> = RecordOf<
  (typeof SEARCH_CONFIGS)[Entity]['tableName']
>

/** A shop has too many of them for one list. */
type LongEntity = 'products' | 'product_skus'

interface ListOptions {
  readonly tenantId: string
  readonly keyword?: string | undefined
  readonly limit?: number | undefined
  readonly inputSource?: SearchInputSource | undefined
}

const MOST_ALIKE = 2000

/** The list of all customers is opened again and again: its last rows are there at once. */
const customerLists = new SharedStreams<readonly Model[]>()
let lastRows = new Map<string, readonly Model[]>()
registerSessionCache(resetEntityListObservableCache)

export function resetEntityListObservableCache(): void {
  customerLists.forgetAll()
  // A list that is still watched goes on filling the old one.
  lastRows = new Map()
}

/** Its subscribers share one query, which ends with the last of them. */
export function observeEntityList$<Entity extends SearchEntity>(
  database: Database,
  entity: Entity,
  options: EntityListOptions<Entity>,
): Observable<readonly EntityRecord<Entity>[]>
export function observeEntityList$(
  database: Database,
  entity: SearchEntity,
  options: ListOptions,
): Observable<readonly Model[]> {
  const { tenantId } = options
  if (tenantId === '') return of([])
  if (!isDefaultCustomerList(entity, options)) {
    return followList(database, entity, options).pipe(
      shareReplay({ bufferSize: 1, refCount: true }),
    )
  }
  return customerLists.share(database, [tenantId], () => {
    const rowsOfSession = lastRows
    return followList(database, entity, options).pipe(
      tap((rows) => rowsOfSession.set(tenantId, rows)),
    )
  })
}

/** What the default list of customers showed last. */
export function getCachedEntityListSnapshot<Entity extends SearchEntity>(
  entity: Entity,
  options: EntityListOptions<Entity>,
): readonly EntityRecord<Entity>[] | undefined
export function getCachedEntityListSnapshot(
  entity: SearchEntity,
  options: ListOptions,
): readonly Model[] | undefined {
  if (!isDefaultCustomerList(entity, options)) return undefined
  return lastRows.get(options.tenantId)
}

function isDefaultCustomerList(
  entity: SearchEntity,
  { keyword = '', inputSource = 'keyboard', limit }: ListOptions,
): boolean {
  return (
    entity === 'customers' && keyword === '' && inputSource === 'keyboard' && limit === undefined
  )
}

function followList(
  database: Database,
  entity: SearchEntity,
  options: ListOptions,
): Observable<readonly Model[]> {
  const { keyword = '' } = options
  const written = QueryBuilder.buildTextSearchClauses(entity, keyword)
  const query = queryList(database, entity, options, written)
  return observeRows([query], buildObservedColumns(SEARCH_CONFIGS[entity])).pipe(
    switchMap((rows) => addWhatSoundsAlike(database, entity, options, rows)),
  )
}

function queryList(
  database: Database,
  entity: SearchEntity,
  { tenantId, limit }: ListOptions,
  condition: Q.Clause | undefined,
) {
  const { tableName, latestOnly, defaultSort }: SearchConfig = SEARCH_CONFIGS[entity]
  const clauses = [
    ...(condition ? [condition] : []),
    Q.sortBy(defaultSort.field, defaultSort.order === 'asc' ? Q.asc : Q.desc),
    ...(limit === undefined ? [] : [Q.take(limit)]),
  ]
  return (latestOnly ? latestByTenant : liveByTenant)(database, tableName, tenantId, ...clauses)
}

function buildObservedColumns({
  textFields,
  pinyinFallbackField,
  defaultSort,
  observedFields = [],
  latestOnly,
}: SearchConfig): readonly string[] {
  const columns = [
    ...textFields,
    ...(pinyinFallbackField ? [pinyinFallbackField] : []),
    defaultSort.field,
    ...observedFields,
    'is_deleted',
    ...(latestOnly ? ['is_latest'] : []),
  ]
  return [...new Set(columns)]
}

/** A keyword that was typed means its sound only when it is written nowhere; a spoken one always does. */
async function addWhatSoundsAlike(
  database: Database,
  entity: SearchEntity,
  options: ListOptions,
  written: readonly Model[],
): Promise<readonly Model[]> {
  const { tenantId, keyword = '', limit, inputSource } = options
  const spoken = QueryBuilder.buildPinyinFallback(entity, keyword)
  if (!spoken || (written.length > 0 && inputSource !== 'voice')) return written
  const candidates = queryList(database, entity, { tenantId, limit: MOST_ALIKE }, spoken.clause)
  const ids = spoken.filter(await candidates.unsafeFetchRaw()).map(({ id }) => id)
  const { tableName } = SEARCH_CONFIGS[entity]
  const alike = await fetchRecordsInOrder(database, tableName, tenantId, ids.slice(0, limit))
  const found = uniqueBy<Model>([...written, ...alike], ({ id }) => id).slice(0, limit)
  if (found.length > 0 || !isPartnerMasterEntity(entity)) return found
  return recallPartnersByLoosePinyin(database, tenantId, entity, keyword, limit)
}
