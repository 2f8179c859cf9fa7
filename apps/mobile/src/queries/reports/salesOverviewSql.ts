/**
 * The figures of a sales report in one statement, in whole cents and hundredths of a piece. A document that
 * disagrees with its own lines spoils them all, so such documents are counted too.
 */

import {
  reportSqlDocumentValidation,
  reportSqlHeaderNetCents,
  resolveLineTotalCost,
  type SalesOverviewCents,
} from '@corvane/shared/ledger'
import { type Cents, sqliteRoundHalfUpCents, sumCents, toCents } from '@corvane/shared/money'
import type { SqlRow } from '../../database/projections/projectionRows'
import type { SqlFragment } from '../documents/listSql'
import { ReportDataError } from '../errors'
import {
  activeHeaderWhere,
  detailWhere,
  linesOfSql,
  SALES_DETAIL_TABLE_BY_FAMILY,
  SALES_FAMILIES,
  type SalesFamily,
  type SalesScope,
} from './salesScopeSql'

export interface SalesOverviewRow {
  readonly sums: SalesOverviewCents
  /** Lines of old documents, whose cost was not stored and isn't in the sums. */
  readonly legacyCostRows: Readonly<Record<SalesFamily, number>>
}

/**
 * unitCostSnapshot is null when the document didn't keep the cost of a piece either.
 */
export interface LegacyCostRow {
  readonly quantity: number
  readonly unitCostSnapshot: number | null
}

/**
 * Conditions that INVALID_BILLS puts into its WHERE clauses, so they can use what is joined there:
 * h with d for orders, h with o and r for exchanges.
 */
const { orderInvalid, exchangeInvalid } = reportSqlDocumentValidation()

/**
 * Each figure is a subquery of its own over the shared document tables, so the statement gives
 * exactly one row even when the scope has no sales.
 */
export function buildSalesOverviewCentsSql(scope: SalesScope): SqlFragment {
  const documents = documentsSql(scope)
  // Builds names such as orderQuantityCents and returnLegacyCostRows, which
  // readSalesOverviewCentsRow asks for by the same spelling. COALESCE is needed because SUM over
  // no rows is NULL, and the reader refuses NULL.
  const lineSums = SALES_FAMILIES.flatMap((family) =>
    (
      [
        ['QuantityCents', 'qty'],
        ['CogsCents', 'cost'],
        ['LegacyCostRows', 'legacy'],
      ] as const
    ).map(
      ([name, column]) =>
        `(SELECT COALESCE(SUM(${column}), 0) FROM ${family}Lines) AS ${family}${name}`,
    ),
  )
  const revenue = (kind: 'order' | 'exchange', table: string) =>
    `(SELECT COALESCE(SUM(${reportSqlHeaderNetCents(kind)}), 0) FROM ${table} h) AS ${kind}RevenueCents`
  // invalidDocuments counts findings, not documents: one with two faults may count twice. What
  // matters is whether it is 0.
  return {
    sql: `${documents.sql}
      SELECT (SELECT COUNT(*) FROM scopedOrders) AS orderCount,
        ${revenue('order', 'scopedOrders')},
        ${revenue('exchange', 'scopedExchanges')},
        (SELECT COUNT(*) FROM (${INVALID_BILLS})) AS invalidDocuments,
        ${lineSums.join(',\n')}`,
    params: documents.params,
  }
}

/** The documents that have to be put right before there is a report. */
export function buildInvalidBillNosSql(scope: SalesScope): SqlFragment {
  // Uses the same document tables and parameters as the sums, so the numbers named are those of
  // the documents that were counted as invalid.
  const { sql, params } = documentsSql(scope)
  return { sql: `${sql} ${INVALID_BILLS} ORDER BY billNo`, params }
}

export function readSalesOverviewCentsRow(row: SqlRow | undefined): SalesOverviewRow {
  const read = (column: string) => readReportNumber(row, column)
  // Checked before the sums, so that a caller who skips the naming of documents still gets no
  // figures from faulty ones.
  if (read('invalidDocuments') !== 0) throw new ReportDataError('Report header/details mismatch')
  return {
    sums: {
      orderCount: read('orderCount'),
      orderRevenueCents: read('orderRevenueCents'),
      exchangeRevenueCents: read('exchangeRevenueCents'),
      orderQuantityCents: read('orderQuantityCents'),
      outQuantityCents: read('outQuantityCents'),
      returnQuantityCents: read('returnQuantityCents'),
      orderCogsCents: read('orderCogsCents'),
      outCogsCents: read('outCogsCents'),
      returnCogsCents: read('returnCogsCents'),
    },
    legacyCostRows: {
      order: read('orderLegacyCostRows'),
      out: read('outLegacyCostRows'),
      return: read('returnLegacyCostRows'),
    },
  }
}

/**
 * Gives single lines instead of a sum, since their cost is worked out by resolveLineTotalCost
 * outside SQL. total_cost IS NULL is also what lineSummarySql counts as legacy and adds as 0, so a
 * cost isn't taken twice.
 */
export function buildSalesOverviewLegacyCostRowsSql(
  scope: SalesScope,
  family: SalesFamily,
): SqlFragment {
  const { sql, params } = detailWhere(family, scope)
  return {
    sql: `SELECT d.quantity, d.unit_cost_snapshot AS unitCostSnapshot
      FROM ${SALES_DETAIL_TABLE_BY_FAMILY[family]} d WHERE ${sql} AND d.total_cost IS NULL`,
    params,
  }
}

export function readSalesOverviewLegacyCostRows(rows: readonly SqlRow[]): readonly LegacyCostRow[] {
  // A missing quantity is an error, while a missing snapshot is passed on as null for
  // resolveLineTotalCost to deal with.
  return rows.map((row) => ({
    quantity: readReportNumber(row, 'quantity'),
    unitCostSnapshot: typeof row.unitCostSnapshot === 'number' ? row.unitCostSnapshot : null,
  }))
}

/** Quantities are pieces and so are the costs, however the line was priced. */
export function resolveLegacyCostCents(rows: readonly LegacyCostRow[]): Cents {
  // Each line is turned into cents before adding, as the stored costs are in the SQL sums: 1 piece
  // at 12.5 adds 1250.
  return sumCents(
    rows.map(({ quantity, unitCostSnapshot: unitCost }) =>
      toCents(resolveLineTotalCost({ quantity, unitCost })),
    ),
  )
}

function documentsSql(scope: SalesScope): SqlFragment {
  const { sql: inScope, params } = activeHeaderWhere('h', scope)
  // Orders and exchanges share one condition, so its parameters are given twice, followed by one
  // tenant for each family's lines. MATERIALIZED makes SQLite work out each set of headers once,
  // although the lines, the sums and the checks all read it.
  return {
    sql: `WITH scopedOrders AS MATERIALIZED (
        SELECT bill_no, total_amount, discount_amount, final_amount
        FROM sales_orders h WHERE ${inScope}
      ),
      scopedExchanges AS MATERIALIZED (
        SELECT bill_no, out_total_amount, return_total_amount, discount_amount, net_amount
        FROM sales_exchanges h WHERE ${inScope}
      ),
      ${SALES_FAMILIES.map(lineSummarySql).join(',\n')}`,
    params: [...params, ...params, ...SALES_FAMILIES.map(() => scope.tenantId)],
  }
}

function lineSummarySql(family: SalesFamily): string {
  // The out and return lines both hang on exchanges; just the order family belongs to orders.
  const documents = family === 'order' ? 'scopedOrders' : 'scopedExchanges'
  const amount = sqliteRoundHalfUpCents('d.amount')
  // One row for each document that has lines. Amounts are rounded line by line, then added; a
  // comparison is 1 or 0 in SQLite, so its SUM is a count. invalid is above 0 for a missing
  // amount, a missing identity or a repeated one: two lines with the same identity give 2 - 1 = 1.
  // An order with lines of 60 and 40, 3 pieces and one cost of 30 stored has gross 10000, qty 300,
  // cost 3000 and legacy 1.
  return `${family}Lines AS (
    SELECT d.bill_no, COALESCE(SUM(${amount}), 0) AS gross,
      SUM(CASE WHEN d.amount > 0 THEN ${amount} ELSE 0 END) AS positiveGross,
      SUM(${sqliteRoundHalfUpCents('d.quantity')}) AS qty,
      SUM(CASE WHEN d.total_cost IS NULL THEN 0 ELSE ${sqliteRoundHalfUpCents('d.total_cost')} END) AS cost,
      SUM(d.total_cost IS NULL) AS legacy,
      SUM(d.amount IS NULL OR COALESCE(d.line_business_id, '') = '')
        + COUNT(*) - COUNT(DISTINCT d.line_business_id) AS invalid
    FROM ${SALES_DETAIL_TABLE_BY_FAMILY[family]} d
    WHERE ${linesOfSql(documents)} GROUP BY d.bill_no)`
}

/** Also a number that two documents have. */
const INVALID_BILLS = `
  SELECT h.bill_no AS billNo FROM scopedOrders h LEFT JOIN orderLines d ON d.bill_no = h.bill_no
  WHERE ${orderInvalid}
  UNION ALL SELECT h.bill_no FROM scopedExchanges h
  LEFT JOIN outLines o ON o.bill_no = h.bill_no LEFT JOIN returnLines r ON r.bill_no = h.bill_no
  WHERE ${exchangeInvalid}
  UNION ALL SELECT bill_no FROM scopedOrders GROUP BY bill_no HAVING COUNT(*) > 1
  UNION ALL SELECT bill_no FROM scopedExchanges GROUP BY bill_no HAVING COUNT(*) > 1`

/**
 * Refuses NULL, text, a missing column and a missing row alike, so that a misspelt column name
 * becomes an error and not a 0 in the report.
 */
function readReportNumber(row: SqlRow | undefined, column: string): number {
  const value = row?.[column]
  if (typeof value === 'number' && Number.isFinite(value)) return value
  throw new ReportDataError(`Missing SQL report value: ${column}`)
}
