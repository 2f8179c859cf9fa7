/**
 * SQL conditions, without placeholders, that hold for rows in force: documents, their lines, and money taken
 * or paid. They keep the same rows as `readEffectiveRows`.
 */

import { businessDocumentStateSql, moneyInForceSql, sqlText } from '@corvane/shared/ledger'
import { getDocumentVoidedRule, getHeaderTableForDetail } from '@corvane/shared/sync'

interface EffectiveRows {
  readonly table: string
  /** The table's name in the caller's statement, which itself asks for the tenant's live rows. */
  readonly alias: string
  readonly tenantId: string
}

export function buildEffectiveBusinessSql(rows: EffectiveRows): string {
  const { table, alias, tenantId } = rows
  const headerTable = getHeaderTableForDetail(table)
  if (headerTable) return lineInForceSql(headerTable, rows)
  const kind = getDocumentVoidedRule(table)?.kind
  if (kind === 'cancelledStatus') return businessDocumentStateSql(alias)
  if (kind === 'reversedFlow') {
    // The "+" keeps SQLite from entering by that column, which all rows share.
    return moneyInForceSql(table, alias, (column) => `+${column} = ${sqlText(tenantId)}`)
  }
  throw new Error(`buildEffectiveBusinessSql: ${table} holds neither documents nor their lines`)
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
