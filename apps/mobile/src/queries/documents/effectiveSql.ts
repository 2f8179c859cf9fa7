/** SQL conditions that hold for documents in force, and for their lines. */

import { currentBusinessDocumentClauses, sqlText } from '@corvane/shared/ledger'
import { getHeaderTableForDetail } from '@corvane/shared/sync'

const COLUMNS: Readonly<Record<string, string>> = { cancelledAt: 'cancelled_at' }

export function businessDocumentStateSql(alias: string): string {
  return currentBusinessDocumentClauses()
    .map(({ field, value }) => {
      const column = `${alias}.${COLUMNS[field] ?? field}`
      return `${column} IS ${value === undefined ? 'NULL' : `NOT ${sqlText(value)}`}`
    })
    .join(' AND ')
}

/**
 * Has no placeholders. Callers steer the planner by the columns of the header, so these are always written as
 * bv_header.tenant_id, bv_header.is_latest and bv_header.is_deleted.
 */
export function buildEffectiveBusinessSql({
  table,
  alias,
  tenantId,
}: {
  readonly table: string
  readonly alias: string
  readonly tenantId: string
}): string {
  const headerTable = getHeaderTableForDetail(table)
  if (!headerTable) return businessDocumentStateSql(alias)
  return `${alias}.is_latest = 1 AND ${alias}.is_deleted = 0 AND EXISTS (
    SELECT 1 FROM ${headerTable} bv_header
    WHERE bv_header.bill_no = ${alias}.bill_no
      AND bv_header.tenant_id = ${sqlText(tenantId)}
      AND bv_header.is_latest = 1 AND bv_header.is_deleted = 0
      AND ${businessDocumentStateSql('bv_header')}
  )`
}
