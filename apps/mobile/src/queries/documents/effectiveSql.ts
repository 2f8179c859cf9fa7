/**
 * SQL conditions, without placeholders, that hold for rows in force: documents, their lines, and money taken
 * or paid. They keep the same rows as `readEffectiveRows`.
 */

import {
  currentBusinessDocumentClauses,
  EMBEDDED_FINANCIAL_SOURCE_RULES,
  sqlText,
} from '@corvane/shared/ledger'
import {
  getDocumentVoidedRule,
  getHeaderTableForDetail,
  type ReversedFlowVoidedRule,
} from '@corvane/shared/sync'

interface EffectiveRows {
  readonly table: string
  /** The table's name in the caller's statement, which itself asks for the tenant's live rows. */
  readonly alias: string
  readonly tenantId: string
}

const COLUMNS: Readonly<Record<string, string>> = { cancelledAt: 'cancelled_at' }

/** Holds for a document's header unless the document was cancelled. */
export function businessDocumentStateSql(alias: string): string {
  return currentBusinessDocumentClauses()
    .map(({ field, value }) => {
      const column = `${alias}.${COLUMNS[field] ?? field}`
      return `${column} IS ${value === undefined ? 'NULL' : `NOT ${sqlText(value)}`}`
    })
    .join(' AND ')
}

export function buildEffectiveBusinessSql(rows: EffectiveRows): string {
  const headerTable = getHeaderTableForDetail(rows.table)
  if (headerTable) return lineInForceSql(headerTable, rows)
  const rule = getDocumentVoidedRule(rows.table)
  if (rule?.kind === 'cancelledStatus') return businessDocumentStateSql(rows.alias)
  if (rule?.kind === 'reversedFlow') return moneyInForceSql(rule, rows)
  throw new Error(
    `buildEffectiveBusinessSql: ${rows.table} holds neither documents nor their lines`,
  )
}

/**
 * Callers steer the planner by the columns of the header, so these are always written as
 * bv_header.tenant_id, bv_header.is_latest and bv_header.is_deleted.
 */
function lineInForceSql(headerTable: string, { alias, tenantId }: EffectiveRows): string {
  return `${alias}.is_latest = 1 AND ${alias}.is_deleted = 0 AND EXISTS (
    SELECT 1 FROM ${headerTable} bv_header
    WHERE bv_header.bill_no = ${alias}.bill_no
      AND bv_header.tenant_id = ${sqlText(tenantId)}
      AND bv_header.is_latest = 1 AND bv_header.is_deleted = 0
      AND ${businessDocumentStateSql('bv_header')}
  )`
}

/** Neither undoes other money, nor was undone, nor came with a document that was cancelled. */
function moneyInForceSql(
  { reversePrefix, sourcePrefixes }: ReversedFlowVoidedRule,
  { table, alias, tenantId }: EffectiveRows,
): string {
  const billNo = `${alias}.bill_no`
  const sources = EMBEDDED_FINANCIAL_SOURCE_RULES.filter((rule) => rule.financialTable === table)
  // A "+" keeps SQLite from entering by that column, which all rows share.
  return [
    `NOT ${startsWithSql(billNo, reversePrefix)}`,
    `NOT EXISTS (
      SELECT 1 FROM ${table} bv_reverse
      WHERE bv_reverse.bill_no = ${sqlText(reversePrefix)} || ${withoutPrefixSql(billNo, sourcePrefixes)}
        AND +bv_reverse.tenant_id = ${sqlText(tenantId)} AND +bv_reverse.is_deleted = 0
    )`,
    ...sources.map(
      ({ sourceTable, referenceTypes }) => `NOT EXISTS (
      SELECT 1 FROM ${sourceTable} bv_source
      WHERE ${alias}.reference_type IN (${referenceTypes.map(sqlText).join(', ')})
        AND bv_source.bill_no = ${alias}.reference_no
        AND +bv_source.tenant_id = ${sqlText(tenantId)}
        AND +bv_source.is_latest = 1 AND +bv_source.is_deleted = 0
        AND NOT (${businessDocumentStateSql('bv_source')})
    )`,
    ),
  ].join(' AND ')
}

function startsWithSql(column: string, prefix: string): string {
  return `substr(${column}, 1, ${prefix.length}) = ${sqlText(prefix)}`
}

function withoutPrefixSql(column: string, prefixes: readonly string[]): string {
  if (prefixes.length === 0) return column
  const cases = prefixes.map(
    (prefix) =>
      `WHEN ${startsWithSql(column, prefix)} THEN substr(${column}, ${prefix.length + 1})`,
  )
  return `CASE ${cases.join(' ')} ELSE ${column} END`
}
