/** The statements behind the lists of customers and suppliers: ids and balances of one page, and what all rows come to. */

import { sqliteLikeContainsPattern } from '@corvane/shared/catalog'
import type { PartnerType } from '@corvane/shared/ledger'
import { DEFAULT_CUSTOMER } from '@corvane/shared/records'
import { readRowNumber, type SqlRow } from '../../database/projections/projectionRows'
import { uniqueNonEmptyStrings } from '../../database/queries/chunks'
import { SEARCH_CONFIGS } from '../../queries/search/searchConfigs'

/**
 * Also the name of the table: it goes into the SQL as it stands, and it picks the search settings.
 */
export type PartnerEntity = 'customers' | 'suppliers'
/**
 * `debtDesc` sorts by what is owed, `dbDefault` by the field the search settings name.
 */
export type PartnerListSortMode = 'debtDesc' | 'dbDefault'

export interface PartnerListFilter {
  readonly entity: PartnerEntity
  readonly tenantId: string
  /** Whose balances count; without a shop every balance is 0. */
  readonly shopId: string
  readonly keyword: string
  /** One of them suffices. Only customers have any. */
  readonly tags: readonly string[]
}

export interface PartnerListPageRequest extends PartnerListFilter {
  readonly offset: number
  /**
   * Must be above 0, or building the page throws.
   */
  readonly limit: number
  readonly sortMode: PartnerListSortMode
  /** The walk-in customer comes first, whatever the others owe. */
  readonly pinDefaultCustomer?: boolean | undefined
}

/**
 * The values stand in the order of the question marks in `sql`; whoever joins two statements has
 * to join their values in that same order.
 */
export interface SqlStatement {
  readonly sql: string
  readonly params: readonly (string | number)[]
}

const PARTNER_TYPES: Readonly<Record<PartnerEntity, PartnerType>> = {
  customers: 'customer',
  suppliers: 'supplier',
}

/** One row more than the page holds tells whether another one follows. */
export function buildPartnerListPageSql(
  request: PartnerListPageRequest,
  condition: SqlStatement,
): SqlStatement {
  const { entity, offset, limit } = request
  // One row is added to the limit below, so a limit of 0 would still read a row.
  if (limit <= 0) throw new Error('buildPartnerListPageSql: limit must be positive')
  const { sql, params } = buildSource(request, condition)
  // LIMIT and OFFSET come last in the text, so their values follow those of the source. A limit of
  // 50 asks for 51 rows.
  return {
    sql: `SELECT p.id AS id, COALESCE(b.balance, 0) AS balance ${sql}
      ORDER BY ${orderOf(entity, request)} LIMIT ? OFFSET ?`,
    params: [...params, limit + 1, offset],
  }
}

/**
 * Counts and sums over the same source as the page, so the totals cover just the rows that paging
 * would reach.
 */
export function buildPartnerListKpiSql(
  filter: PartnerListFilter & { readonly balancesReady: boolean },
  condition: SqlStatement,
): SqlStatement {
  // Until the balances are ready the sum is a plain 0, and only the count tells something. Credits
  // don't lower it: balances of 20, -5 and 0 come to 20.
  const owed = filter.balancesReady ? `SUM(${DEBT})` : '0'
  const { sql, params } = buildSource(filter, condition)
  return { sql: `SELECT COUNT(*) AS totalCount, ${owed} AS totalOwed ${sql}`, params }
}

/** LIKE would misread a keyword with its wildcards: that one is looked for letter by letter. */
export function withKeyword({ entity, keyword }: PartnerListFilter): SqlStatement {
  // No condition at all: `buildSource` drops the empty text.
  if (keyword.trim() === '') return { sql: '', params: [] }
  const columns = SEARCH_CONFIGS[entity].textFields
  const pattern = sqliteLikeContainsPattern(keyword)
  const tests = columns.map((column) =>
    pattern ? `p.${column} LIKE ?` : `instr(lower(p.${column}), lower(?)) > 0`,
  )
  // Each column's test has one question mark, so the keyword is handed over once per column.
  return { sql: anyOf(tests), params: columns.map(() => pattern ?? keyword.trim()) }
}

/**
 * All ids travel as one JSON text, so the number of bound values stays at one however long the
 * list is. An empty list matches no row.
 */
export function withIds(ids: readonly string[]): SqlStatement {
  return { sql: 'p.id IN (SELECT value FROM json_each(?))', params: [JSON.stringify(ids)] }
}

export function readPartnerListPageRow(row: SqlRow) {
  const { id } = row
  return { id: typeof id === 'string' ? id : '', balance: readRowNumber(row, 'balance') }
}

/**
 * A missing row is read like one without columns.
 */
export function readPartnerListKpiRow(row: SqlRow | undefined = {}) {
  return {
    totalCount: readRowNumber(row, 'totalCount'),
    totalOwed: readRowNumber(row, 'totalOwed'),
  }
}

/** In an order of their own: the same tags chosen in another order are the same query. */
export function normalizeTags(tags: readonly string[]): readonly string[] {
  // Trimmed first, so that ' b' and 'b' are the same tag before duplicates go.
  return [...uniqueNonEmptyStrings(tags.map((tag) => tag.trim()))].sort()
}

/**
 * A partner without a balance row has NULL here and counts as 0, and so does one in credit: 20
 * stays 20, -5 becomes 0.
 */
const DEBT = 'CASE WHEN COALESCE(b.balance, 0) > 0 THEN COALESCE(b.balance, 0) ELSE 0 END'

/**
 * What page and totals have in common, from FROM to WHERE. The tenant is bound twice: within the
 * balances and for the partners themselves.
 */
function buildSource(
  { entity, tenantId, shopId, tags }: PartnerListFilter,
  condition: SqlStatement,
): SqlStatement {
  // Tags chosen for suppliers are ignored. Each tag is searched with its JSON quotes, so "vip"
  // isn't found inside "vip2".
  const wantedTags = entity === 'customers' ? normalizeTags(tags) : []
  const conditions = [
    'p.tenant_id = ?',
    'p.is_deleted = 0',
    condition.sql,
    anyOf(wantedTags.map(() => 'instr(p.tags, ?) > 0')),
  ].filter(Boolean)
  // The grouping leaves one balance row per partner. Without it the join could repeat a partner,
  // and count and sum would grow. LEFT JOIN keeps those who have no balance yet.
  return {
    sql: `FROM ${entity} AS p LEFT JOIN (
        SELECT partner_id, MAX(balance) AS balance FROM partner_account_balances
        WHERE tenant_id = ? AND shop_id = ? AND partner_type = '${PARTNER_TYPES[entity]}'
        GROUP BY partner_id
      ) AS b ON b.partner_id = p.id
      WHERE ${conditions.join(' AND ')}`,
    params: [
      tenantId,
      shopId,
      tenantId,
      ...condition.params,
      ...wantedTags.map((tag) => JSON.stringify(tag)),
    ],
  }
}

function anyOf(conditions: readonly string[]): string {
  // The brackets hold the ORs together among the ANDs around them.
  return conditions.length > 0 ? `(${conditions.join(' OR ')})` : ''
}

function orderOf(
  entity: PartnerEntity,
  { sortMode, pinDefaultCustomer = false }: PartnerListPageRequest,
): string {
  if (sortMode === 'dbDefault') {
    const { field, order } = SEARCH_CONFIGS[entity].defaultSort
    // The id settles ties, here and below. Without it equal rows could change places between two
    // reads, and a page might repeat or skip one.
    return `p.${field} ${order.toUpperCase()}, p.id ASC`
  }
  const isPinned = pinDefaultCustomer && entity === 'customers'
  const pinned = `CASE WHEN p.phone = '${DEFAULT_CUSTOMER.PHONE}' THEN 0 ELSE 1 END ASC, `
  // Whoever owes nothing ties at 0, credit or not, and goes on by pinyin, or by name where that is
  // NULL.
  return `${isPinned ? pinned : ''}${DEBT} DESC, COALESCE(p.pinyin, p.name) ASC, p.id ASC`
}
