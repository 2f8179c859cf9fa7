/** SQL conditions, for SQLite and PostgreSQL, that hold for the documents and the money in force. */

import { camelToSnake } from '../../records/keyCase'
import { getReversedFlowVoidedRule } from '../../sync/tables/tableSets'
import { EMBEDDED_FINANCIAL_SOURCE_RULES } from '../balances/documentDebt'
import { sqlText } from '../goods/stock'
import { currentBusinessDocumentClauses } from '../referenceTypes'

/** Holds for a document's header unless the document was cancelled. */
export function businessDocumentStateSql(header: string): string {
  return currentBusinessDocumentClauses()
    .map(({ field, value }) => {
      const column = `${header}.${camelToSnake(field)}`
      return value === undefined
        ? `${column} IS NULL`
        : `COALESCE(${column}, '') <> ${sqlText(value)}`
    })
    .join(' AND ')
}

/**
 * Holds for money that neither undoes other money, nor was undone, nor came with a document that was cancelled.
 * `ofTenant` is the condition that a column names the tenant of the rows.
 */
export function moneyInForceSql(
  table: string,
  row: string,
  ofTenant: (column: string) => string,
): string {
  const rule = getReversedFlowVoidedRule(table)
  if (!rule) throw new Error(`${table} holds no money`)
  const billNo = `${row}.bill_no`
  const undone = `SELECT 1 FROM ${table} bv_reverse
    WHERE bv_reverse.bill_no = ${sqlText(rule.reversePrefix)} || ${withoutPrefixSql(billNo, rule.sourcePrefixes)}
      AND ${ofTenant('bv_reverse.tenant_id')} AND NOT bv_reverse.is_deleted`
  const cancelled = EMBEDDED_FINANCIAL_SOURCE_RULES.filter(
    ({ financialTable }) => financialTable === table,
  ).map(
    ({ sourceTable, referenceTypes }) => `SELECT 1 FROM ${sourceTable} bv_source
    WHERE ${row}.reference_type IN (${referenceTypes.map(sqlText).join(', ')})
      AND bv_source.bill_no = ${row}.reference_no AND ${ofTenant('bv_source.tenant_id')}
      AND bv_source.is_latest AND NOT bv_source.is_deleted
      AND NOT (${businessDocumentStateSql('bv_source')})`,
  )
  return [
    `NOT ${startsWithSql(billNo, rule.reversePrefix)}`,
    ...[undone, ...cancelled].map((rows) => `NOT EXISTS (${rows})`),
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
