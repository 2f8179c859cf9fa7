/** Which documents and lines a sales report is about: the same for all of its figures. */

import { businessDocumentStateSql } from '@corvane/shared/ledger'
import type { SqlFragment } from '../documents/listSql'
import { type ReportPeriod, toMillis } from './readers'

export interface SalesScope extends ReportPeriod {
  readonly tenantId: string
  readonly shopId?: string | undefined
  readonly customerId?: string | undefined
  /** The member of staff who sold. */
  readonly createdBy?: string | undefined
}

/** Goods sold, and in exchanges those handed out and those taken back. */
export type SalesFamily = keyof typeof SALES_DETAIL_TABLE_BY_FAMILY

export const SALES_FAMILIES: readonly SalesFamily[] = ['order', 'out', 'return']

export const SALES_DETAIL_TABLE_BY_FAMILY = {
  order: 'sales_order_details',
  out: 'sales_exchange_out_details',
  return: 'sales_exchange_return_details',
} as const

export const SALES_HEADER_TABLE_BY_FAMILY: Readonly<Record<SalesFamily, string>> = {
  order: 'sales_orders',
  out: 'sales_exchanges',
  return: 'sales_exchanges',
}

/** Documents in force, both ends of the time included. A scope of purchases names the supplier. */
export function activeHeaderWhere(
  alias: string,
  scope: SalesScope & { readonly supplierId?: string | undefined },
): SqlFragment {
  const { tenantId, shopId, customerId, supplierId, createdBy, startDate, endDate } = scope
  const narrowing: readonly (readonly [string, string | number | false])[] = [
    ['shop_id =', shopId || false],
    ['customer_id =', customerId || false],
    ['supplier_id =', supplierId || false],
    ['created_by =', createdBy || false],
    ['bill_date >=', startDate ? toMillis(startDate) : false],
    ['bill_date <=', endDate ? toMillis(endDate) : false],
  ]
  const given = narrowing.flatMap(([condition, value]) =>
    value === false ? [] : [{ sql: `${alias}.${condition} ?`, value }],
  )
  return {
    sql: [
      `${alias}.tenant_id = ? AND ${alias}.is_deleted = 0 AND ${alias}.is_latest = 1`,
      businessDocumentStateSql(alias),
      ...given.map(({ sql }) => sql),
    ].join(' AND '),
    params: [tenantId, ...given.map(({ value }) => value)],
  }
}

/** The lines `d` of these documents. */
export function detailWhere(family: SalesFamily, scope: SalesScope): SqlFragment {
  const { sql, params } = activeHeaderWhere('h', scope)
  const documents = `${SALES_HEADER_TABLE_BY_FAMILY[family]} h WHERE ${sql}`
  return { sql: linesOfSql(documents), params: [scope.tenantId, ...params] }
}

/** Wants the tenant first. A "+" has SQLite enter the lines by their bill numbers. */
export function linesOfSql(documents: string): string {
  return `+d.tenant_id = ? AND +d.is_latest = 1 AND +d.is_deleted = 0
    AND d.bill_no IN (SELECT bill_no FROM ${documents})`
}
