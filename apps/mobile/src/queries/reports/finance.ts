/** The money that came in and went out: receipts, payments and expenses in force. */

import {
  formatExpenseTypeLabel,
  formatPaymentMethodLabel,
  formatReferenceTypeLabel,
  REFERENCE_TYPE_LABELS,
} from '@corvane/shared/ledger'
import { asCents, centsToYuan, sqlRoundHalfUpCents, sumCents } from '@corvane/shared/money'
import { groupBy } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import { buildDocumentListSourceSql, type SqlFragment } from '../documents/listSql'
import { type ReportPeriod, toMillis } from './readers'

export interface FinanceScope extends ReportPeriod {
  readonly tenantId: string
  readonly shopId?: string | undefined
}

/**
 * Income and expense are both given as amounts of 0 or more, in yuan; the direction lies in the
 * field, not in a sign.
 */
export interface FinanceOverview {
  readonly totalIncome: number
  readonly totalExpense: number
  readonly incomeBySource: readonly FinanceSource[]
  readonly expenseBySource: readonly FinanceSource[]
  readonly incomeByPaymentMethod: readonly PaymentMethodIncome[]
}

export interface FinanceSource {
  readonly source: string
  readonly sourceName: string
  readonly amount: number
}

export interface PaymentMethodIncome {
  readonly method: string
  readonly methodName: string
  readonly amount: number
}

export interface AccountMovement {
  readonly id: string
  readonly documentKind: DocumentKind
  /** Below 0 for money that went out. */
  readonly amount: number
  readonly typeName: string
  readonly flowDate: Date
  readonly paymentMethod: string
  readonly paymentMethodName: string
  readonly referenceNo: string | null
  readonly remark: string | null
}

type DocumentKind = keyof typeof KINDS

/**
 * For each kind: its table, its date column, the direction of a positive amount, and the column
 * that holds its type. The names go straight into SQL text, so they must stay constants and never
 * come from input.
 */
const KINDS = {
  receipt: { table: 'receipts', date: 'receipt_date', sign: 1, type: 'reference_type' },
  payment: { table: 'payments', date: 'payment_date', sign: -1, type: 'reference_type' },
  expense: { table: 'expenses', date: 'expense_date', sign: -1, type: 'expense_type' },
} as const
/**
 * This order also settles ties: movements with the same time are listed as receipts, payments,
 * then expenses, because the sort keeps the order of equals.
 */
const DOCUMENT_KINDS = ['receipt', 'payment', 'expense'] as const

/** Here it is the money that comes back, not the goods. */
const PURCHASE_REFUND = '采购退款'

/**
 * One group of the overview query. `cents` has lost its sign, so `isIncome` alone tells the
 * direction.
 */
interface MoneySum {
  readonly kind: DocumentKind
  readonly type: string
  readonly method: string
  /** Money came in, whatever the kind of document. */
  readonly isIncome: 0 | 1
  readonly cents: number
}

export async function readFinanceOverview(
  database: Database,
  scope: FinanceScope,
): Promise<FinanceOverview> {
  // Direction is part of the grouping, so amounts of opposite sign are never set off against each
  // other before ABS. Payments of 80 and -30 with the same type and method give 8000 cents of
  // expense and 3000 of income, not 5000 of expense. Amounts of 0 are left out, as they have no
  // direction.
  const parts = DOCUMENT_KINDS.map((kind) => {
    const { sign, type } = KINDS[kind]
    const { sql, params } = moneySql(kind, scope)
    return {
      sql: `SELECT '${kind}' AS kind, h.${type} AS type, h.payment_method AS method,
        h.amount * ${sign} > 0 AS isIncome, ABS(SUM(${sqlRoundHalfUpCents('h.amount')})) AS cents
        ${sql} AND h.amount != 0 GROUP BY type, method, isIncome`,
      params,
    }
  })
  // The params are joined in the same order as the parts, which keeps each value with its own
  // question mark.
  const sums = await fetchSqlRows<MoneySum>(
    database,
    parts.map(({ sql }) => sql).join(' UNION ALL '),
    parts.flatMap(({ params }) => params),
  )
  // Totals and breakdowns are all drawn from these two lists, so the sources of income cover the
  // same money as its total. Income by payment method therefore also counts money that suppliers
  // paid back.
  const income = sums.filter(({ isIncome }) => isIncome)
  const expense = sums.filter(({ isIncome }) => !isIncome)
  return {
    totalIncome: totalOf(income),
    totalExpense: totalOf(expense),
    incomeBySource: bySource(income),
    expenseBySource: bySource(expense),
    incomeByPaymentMethod: [...groupBy(income, ({ method }) => method)]
      .map(([method, group]) => ({
        method,
        methodName: formatPaymentMethodLabel(method),
        amount: totalOf(group),
      }))
      .sort(byAmount),
  }
}

/** The newest first. */
export async function readAccountMovements(
  database: Database,
  scope: FinanceScope,
  limit: number,
): Promise<readonly AccountMovement[]> {
  // Each table gives up to `limit` rows of its own, since the newest ones overall could all lie in
  // one table. With a limit of 20, at most 60 rows are read and the newest 20 kept.
  const movements = await Promise.all(
    DOCUMENT_KINDS.map((kind) => fetchNewest(database, kind, scope, limit)),
  )
  return movements
    .flat()
    .sort((a, b) => b.flowDate.getTime() - a.flowDate.getTime())
    .slice(0, limit)
}

interface MoneyRow {
  readonly id: string
  readonly amount: number
  readonly type: string
  readonly date: number
  readonly method: string
  readonly referenceNo: string | null
  readonly remark: string | null
}

async function fetchNewest(
  database: Database,
  kind: DocumentKind,
  scope: FinanceScope,
  limit: number,
): Promise<readonly AccountMovement[]> {
  const { date, type, sign } = KINDS[kind]
  // Expenses keep their number and note in other columns than receipts and payments; the aliases
  // bring all three to one row shape.
  const isExpense = kind === 'expense'
  const { sql, params } = moneySql(kind, scope)
  const rows = await fetchSqlRows<MoneyRow>(
    database,
    `SELECT h.id, h.amount, h.${type} AS type, h.${date} AS date, h.payment_method AS method,
       ${isExpense ? 'h.bill_no' : 'h.reference_no'} AS referenceNo,
       ${isExpense ? 'h.description' : 'h.remark'} AS remark
     ${sql} ORDER BY h.${date} DESC, h.created_at DESC LIMIT ?`,
    [...params, limit],
  )
  // The sign turns stored amounts into movements: a payment of 50 becomes -50, and one of -50,
  // money paid back, becomes 50.
  return rows.map((row) => ({
    id: row.id,
    documentKind: kind,
    amount: sign * row.amount,
    typeName: isExpense ? formatExpenseTypeLabel(row.type) : formatReferenceTypeLabel(row.type),
    flowDate: new Date(row.date),
    paymentMethod: row.method,
    paymentMethodName: formatPaymentMethodLabel(row.method),
    referenceNo: row.referenceNo,
    remark: row.remark,
  }))
}

/**
 * Gives both readers the same choice of documents: one tenant, perhaps one shop, a period, and
 * nothing voided. Callers put a column list before the fragment and add AND or ORDER BY after it,
 * so it has to end in a WHERE condition and call the table `h`.
 */
function moneySql(kind: DocumentKind, scope: FinanceScope): SqlFragment {
  const { table, date } = KINDS[kind]
  const { tenantId, shopId, startDate, endDate } = scope
  return buildDocumentListSourceSql({
    table,
    tenantId,
    shopId,
    dateColumn: date,
    latestOnly: false,
    equals: [],
    orEquals: [],
    comparisons: [],
    dateRange: {
      startMs: startDate ? toMillis(startDate) : undefined,
      endMs: endDate ? toMillis(endDate) : undefined,
    },
    excludeVoided: true,
  })
}

/**
 * Different types can share a source, so groups are added up again here, the greatest amount
 * first.
 */
function bySource(sums: readonly MoneySum[]): readonly FinanceSource[] {
  return [...groupBy(sums, sourceOf)]
    .map(([source, group]) => ({
      source,
      sourceName: source === 'purchase_return' ? PURCHASE_REFUND : formatReferenceTypeLabel(source),
      amount: totalOf(group),
    }))
    .sort(byAmount)
}

/**
 * Kind and direction are decided first, so the type matters only for receipts that brought money
 * in. A receipt of -20 is a sales return whatever its type; one of 20 is a deposit, a sale if its
 * type has a label, or else "other". `Object.hasOwn` keeps inherited names such as "toString" from
 * passing as known types.
 */
function sourceOf({ kind, type, isIncome }: MoneySum): string {
  if (kind === 'expense') return isIncome ? 'other' : 'expense'
  if (kind === 'payment') return isIncome ? 'purchase_return' : 'purchase'
  if (!isIncome) return 'sales_return'
  if (type === 'deposit') return 'deposit'
  return Object.hasOwn(REFERENCE_TYPE_LABELS, type) ? 'sales' : 'other'
}

/**
 * Adds in cents and converts once at the end, so fractions of yuan gather no rounding errors.
 */
function totalOf(sums: readonly MoneySum[]): number {
  return centsToYuan(sumCents(sums.map(({ cents }) => asCents(cents))))
}

function byAmount(a: { readonly amount: number }, b: { readonly amount: number }): number {
  return b.amount - a.amount
}
