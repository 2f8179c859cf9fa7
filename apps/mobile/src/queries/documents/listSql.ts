/** The SQL of document lists. Values travel as parameters; names are checked before they are written. */

import { escapeSqlLikePattern } from '@corvane/shared/catalog'
import { sqlText } from '@corvane/shared/ledger'
import { parseDisplayInputToCanonical } from '@corvane/shared/recognition'
import type { DocumentAnchor } from './anchors'
import { buildEffectiveBusinessSql } from './effectiveSql'
import type {
  ColumnValue,
  DocumentDetailSource,
  DocumentListKeyword,
  DocumentListProductFilter,
  DocumentListQuery,
} from './listQuery'
import { settledColumns, storedStatuses } from './settledFilter'

/** Codes are shown as A1002/雪纺衫 and stored as A1002__雪纺衫. */
export function spellingsInCodes(text: string): readonly string[] {
  const written = text.trim()
  return [...new Set([written, parseDisplayInputToCanonical(written)])]
}

export interface SqlFragment {
  readonly sql: string
  readonly params: readonly (string | number)[]
}

export interface PartnerSearchMatch {
  readonly ids: readonly string[]
  readonly names: readonly string[]
}

/** A list's query with the partners that its keyword found. The timeline pages by itself, without a limit here. */
export interface DocumentListPageSpec extends Omit<DocumentListQuery, 'keyword'> {
  readonly keyword?: FoundKeyword | undefined
  /** All unless some are named. */
  readonly billNos?: readonly string[] | undefined
  readonly offset?: number | undefined
  readonly limit?: number | undefined
}

export interface FoundKeyword extends Omit<DocumentListKeyword, 'partnerMasterEntity'> {
  readonly partnerIds: readonly string[]
  readonly partnerNames: readonly string[]
}

/** Beyond it JavaScript has no dates: a list that met such a document would show nothing at all. */
const LAST_DATE = 8.64e15

/** "FROM … h WHERE …": the documents of a list, for any further condition to follow. */
export function buildDocumentListSourceSql(spec: DocumentListPageSpec): SqlFragment {
  if (spec.limit !== undefined && spec.limit <= 0) {
    throw new Error('buildDocumentListPageSql: limit must be positive')
  }
  const { table, tenantId, shopId, keyword, billNos, productFilter } = spec
  const { startMs, endMs } = spec.dateRange
  const date = header(spec.dateColumn)
  const conditions = [
    fragment('h.tenant_id = ?', tenantId),
    fragment('h.is_deleted = 0'),
    fragment(`ABS(${date}) <= ${LAST_DATE}`),
    spec.latestOnly && fragment('h.is_latest = 1'),
    shopId && fragment('h.shop_id = ?', shopId),
    spec.settled && fragment(`h.status IN (${storedStatuses(spec.settled).map(sqlText).join()})`),
    billNos && fragment('h.bill_no IN (SELECT value FROM json_each(?))', JSON.stringify(billNos)),
    ...spec.equals.map(isEqual),
    spec.orEquals.length > 0 && anyOf(spec.orEquals.map(isEqual)),
    ...spec.comparisons.map(({ column, op, value }) =>
      fragment(`${header(column)} ${COMPARISONS.get(op) ?? '='} ?`, value),
    ),
    startMs !== undefined && fragment(`${date} >= ?`, startMs),
    endMs !== undefined && fragment(`${date} <= ?`, endMs),
    keyword && matchesKeyword(keyword, spec),
    productFilter && holdsProduct(productFilter, spec),
    spec.excludeVoided &&
      fragment(buildEffectiveBusinessSql({ table: identifier(table), alias: 'h', tenantId })),
  ].filter((condition) => typeof condition === 'object')
  const { sql, params } = join(conditions, '\nAND ')
  return { sql: `FROM ${identifier(table)} h\nWHERE ${sql}`, params }
}

/** One row more than asked for tells whether others follow. */
export function buildDocumentListPageSql(
  spec: DocumentListPageSpec & { readonly limit: number; readonly offset: number },
): SqlFragment {
  const source = buildDocumentListSourceSql(spec)
  return {
    sql: `SELECT ${['id', ...settledColumns(spec.table)].map(header).join()}
${source.sql}
ORDER BY ${header(spec.dateColumn)} DESC, h.created_at DESC, h.bill_no COLLATE BINARY DESC
LIMIT ? OFFSET ?`,
    params: [...source.params, spec.limit + 1, spec.offset],
  }
}

/** The document that stood at the top of the screen, with its dates of today. */
export function buildDocumentListAnchorLookupSql(
  spec: DocumentListPageSpec,
  { billNo }: Pick<DocumentAnchor, 'billNo'>,
): SqlFragment {
  const source = buildDocumentListSourceSql(spec)
  return {
    sql: `SELECT h.bill_no, ${header(spec.dateColumn)} AS date_ms, h.created_at AS created_at_ms
${source.sql}
AND h.bill_no = ? LIMIT 1`,
    params: [...source.params, billNo],
  }
}

/** Counts the documents that the list shows before it. */
export function buildDocumentListAnchorPositionSql(
  spec: DocumentListPageSpec,
  { billNo, dateMs, createdAtMs }: DocumentAnchor,
): SqlFragment {
  const source = buildDocumentListSourceSql(spec)
  const date = header(spec.dateColumn)
  return {
    sql: `SELECT COUNT(*) AS anchor_offset
${source.sql}
AND (${date} > ? OR (${date} = ? AND h.created_at > ?)
  OR (${date} = ? AND h.created_at = ? AND h.bill_no COLLATE BINARY > ?))`,
    params: [...source.params, dateMs, dateMs, createdAtMs, dateMs, createdAtMs, billNo],
  }
}

const COMPARISONS: ReadonlyMap<string, string> = new Map(
  ['=', '>', '<', '>=', '<='].map((operator) => [operator, operator]),
)
const NOTHING = fragment('0 = 1')

function matchesKeyword(keyword: FoundKeyword, spec: DocumentListPageSpec): SqlFragment {
  const like = (column: string, text = keyword.text.trim()) =>
    fragment(`${column} LIKE ? ESCAPE '\\'`, `%${escapeSqlLikePattern(text)}%`)
  const { partnerIdField, partnerNameField, partnerIds, partnerNames, labelled = [] } = keyword
  const hasCode = anyOf(
    spellingsInCodes(keyword.text).map((spelling) => like('d.product_code', spelling)),
  )
  return anyOf([
    ...keyword.textColumns.map((column) => like(header(column))),
    ...labelled.map(isEqual),
    ...keyword.detailTables.map((detail) => hasLine(detail, hasCode, spec, 'enter by tenant')),
    ...isOneOf(partnerIdField, partnerIds),
    ...isOneOf(partnerNameField, partnerNames),
  ])
}

function holdsProduct(filter: DocumentListProductFilter, spec: DocumentListPageSpec): SqlFragment {
  const isOfProduct = fragment(
    `d.sku_business_id IN (SELECT s.business_id FROM product_skus s
  WHERE s.tenant_id = ? AND s.product_business_id = ? AND +s.is_latest = 1 AND +s.is_deleted = 0)`,
    spec.tenantId,
    filter.productBusinessId,
  )
  return anyOf(
    filter.detailTables.map((detail) => hasLine(detail, isOfProduct, spec, 'enter by line')),
  )
}

/** A "+" keeps SQLite from entering the lines by that column, which most of them share. */
function hasLine(
  { table, shopScoped }: DocumentDetailSource,
  line: SqlFragment,
  { tenantId, shopId }: DocumentListPageSpec,
  plan: 'enter by tenant' | 'enter by line',
): SqlFragment {
  const plus = plan === 'enter by line' ? '+' : ''
  const lines = join(
    [
      fragment(`${plus}d.tenant_id = ?`, tenantId),
      fragment('+d.is_latest = 1 AND +d.is_deleted = 0'),
      ...(shopScoped && shopId ? [fragment(`${plus}d.shop_id = ?`, shopId)] : []),
      line,
    ],
    ' AND ',
  )
  return {
    sql: `h.bill_no IN (SELECT d.bill_no FROM ${identifier(table)} d WHERE ${lines.sql})`,
    params: lines.params,
  }
}

function isOneOf(column: string | undefined, values: readonly string[]): readonly SqlFragment[] {
  if (!column || values.length === 0) return []
  const isListed = `${header(column)} IN (SELECT value FROM json_each(?))`
  return [fragment(isListed, JSON.stringify(values))]
}

function isEqual({ column, value }: ColumnValue): SqlFragment {
  return fragment(`${header(column)} = ?`, value)
}

function anyOf(conditions: readonly SqlFragment[]): SqlFragment {
  const [only, ...others] = conditions
  if (!only) return NOTHING
  if (others.length === 0) return only
  const { sql, params } = join(conditions, ' OR ')
  return { sql: `(${sql})`, params }
}

function join(fragments: readonly SqlFragment[], separator: string): SqlFragment {
  return {
    sql: fragments.map(({ sql }) => sql).join(separator),
    params: fragments.flatMap(({ params }) => params),
  }
}

function fragment(sql: string, ...params: readonly (string | number)[]): SqlFragment {
  return { sql, params }
}

function header(column: string): string {
  return `h.${identifier(column)}`
}

function identifier(name: string): string {
  if (/^[a-z][a-z0-9_]*$/.test(name)) return name
  throw new Error(`buildDocumentListPageSql: unsafe identifier "${name}"`)
}
