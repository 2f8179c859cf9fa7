/** Reads one page of customers or suppliers, with what each owes or is owed. */

import type { SearchInputSource } from '@corvane/shared/recognition'
import type { Database } from '@nozbe/watermelondb'
import {
  fetchProjectionReadiness,
  PARTNER_ACCOUNT_PROJECTION_META,
} from '../../database/projections/meta'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import { uniqueBy } from '../../database/projections/unique'
import { fetchRecordsInOrder } from '../../database/queries/chunks'
import type { RecordOf } from '../../database/recordClass'
import { recallPartnersByLoosePinyin, searchPartnersByKeyword } from '../../queries/partners/search'
import type { ListedBalances } from './order'
import {
  buildPartnerListKpiSql,
  buildPartnerListPageSql,
  type PartnerEntity,
  type PartnerListFilter,
  type PartnerListPageRequest,
  type PartnerListSortMode,
  readPartnerListKpiRow,
  readPartnerListPageRow,
  type SqlStatement,
  withIds,
  withKeyword,
} from './sql'

/**
 * Limits how many partners a search by sound may bring in, and with it the number of ids put into
 * the SQL condition.
 */
const MOST_ALIKE = 100

export interface PartnerPage<Row> {
  readonly rows: readonly Row[]
  /**
   * Covers the partners of this page alone; a caller that appends pages has to join the maps too.
   */
  readonly balances: ListedBalances
  readonly hasMore: boolean
  readonly nextOffset: number
}

export interface PartnerListKpi {
  readonly totalCount: number
  readonly totalOwed: number
  /** Whether balances may be shown; a shop that just signed in is still adding them up. */
  readonly balancesReady: boolean
}

/**
 * The management page recognizes this object by identity and shows '--' for the count, so pass it
 * on as it is, not as a copy.
 */
export const EMPTY_PARTNER_LIST_KPI: PartnerListKpi = {
  totalCount: 0,
  totalOwed: 0,
  balancesReady: false,
}

/** By debt, once it is known. */
export async function resolvePartnerListSortMode(
  database: Database,
  tenantId: string,
): Promise<{ readonly sortMode: PartnerListSortMode }> {
  // Offsets line up only under one order, so pages that belong together should be read with the
  // same mode, even if balances become ready in between.
  return { sortMode: (await areBalancesReady(database, tenantId)) ? 'debtDesc' : 'dbDefault' }
}

/** A keyword that is written nowhere also means whoever's name sounds so, and a spoken one always does. */
export async function resolvePartnerKeyword(
  database: Database,
  filter: PartnerListFilter & { readonly inputSource: SearchInputSource },
): Promise<SqlStatement> {
  // This condition alone is the answer for an empty keyword, and for a typed one that finds
  // somebody.
  const written = withKeyword(filter)
  const { tenantId, entity, inputSource } = filter
  const keyword = filter.keyword.trim()
  if (keyword === '') return written
  const isSpoken = inputSource === 'voice'
  // The probe query is skipped for a spoken keyword, which is widened whether or not it is written
  // somewhere.
  if (!isSpoken && (await isAnybody(database, filter, written))) return written
  const limit = MOST_ALIKE
  const named = await searchPartnersByKeyword(database, tenantId, entity, keyword, { limit })
  // The loose search is the last resort, for spoken words that the first search couldn't match. A
  // typed keyword stops at the first: 黎红 finds 李红 there, and nonsense finds nobody.
  const isMisheard = isSpoken && named.length === 0
  const alike = isMisheard
    ? await recallPartnersByLoosePinyin(database, tenantId, entity, keyword, limit)
    : named
  const heard = withIds(alike.map(({ id }) => id))
  // The parentheses keep the OR together when the condition is combined with others. The
  // parameters must follow the order of the two parts, since placeholders are filled by position.
  return {
    sql: `(${written.sql} OR ${heard.sql})`,
    params: [...written.params, ...heard.params],
  }
}

export async function searchPartnerPage<Entity extends PartnerEntity>(
  database: Database,
  request: PartnerListPageRequest & { readonly entity: Entity },
  condition: SqlStatement,
): Promise<PartnerPage<RecordOf<Entity>>> {
  const { entity, tenantId, limit, offset } = request
  const { sql, params } = buildPartnerListPageSql(request, condition)
  // The statement has to return a row beyond limit when there is one, because its presence is how
  // hasMore is known. The extra row is cut off before the records are fetched.
  const found = (await fetchSqlRows(database, sql, params)).map(readPartnerListPageRow)
  const page = found.slice(0, limit)
  const ids = page.map(({ id }) => id)
  // The records are fetched by id in the order the SQL found. With offset 0, limit 3 and four rows
  // found, the page has three, hasMore is true and nextOffset is 3.
  return {
    rows: await fetchRecordsInOrder(database, entity, tenantId, ids),
    balances: new Map(page.map(({ id, balance }) => [id, { balance }])),
    hasMore: found.length > limit,
    nextOffset: offset + page.length,
  }
}

export async function fetchPartnerListKpi(
  database: Database,
  filter: PartnerListFilter,
  condition: SqlStatement,
): Promise<PartnerListKpi> {
  // Readiness is read once and used both in the statement and in the result, so the total and the
  // flag can't contradict each other.
  const balancesReady = await areBalancesReady(database, filter.tenantId)
  const { sql, params } = buildPartnerListKpiSql({ ...filter, balancesReady }, condition)
  const [row] = await fetchSqlRows(database, sql, params)
  // A new object on each call, so even a count of 0 differs from EMPTY_PARTNER_LIST_KPI and is
  // shown as a real 0.
  return { ...readPartnerListKpiRow(row), balancesReady }
}

/** Somebody may have moved onto the next page while it was read. */
export function mergeUniquePartnerRows<Row extends { readonly id: string }>(
  previous: readonly Row[],
  page: readonly Row[],
): readonly Row[] {
  // With offsets, a partner whose debt changes between two reads can turn up on both pages; kept
  // twice, it would give the list two rows with the same key.
  return uniqueBy([...previous, ...page], ({ id }) => id)
}

async function areBalancesReady(database: Database, tenantId: string): Promise<boolean> {
  const meta = PARTNER_ACCOUNT_PROJECTION_META
  // Readiness is kept per tenant, not per shop.
  return (await fetchProjectionReadiness(database, meta, tenantId)).useProjectionTable
}

async function isAnybody(
  database: Database,
  filter: PartnerListFilter,
  condition: SqlStatement,
): Promise<boolean> {
  // One row is enough to answer, and the order doesn't matter, so the default sort spares the
  // question whether balances are ready.
  const request = { ...filter, offset: 0, limit: 1, sortMode: 'dbDefault' } as const
  const { sql, params } = buildPartnerListPageSql(request, condition)
  return (await fetchSqlRows(database, sql, params)).length > 0
}
