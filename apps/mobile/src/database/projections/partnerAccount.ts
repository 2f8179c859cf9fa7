/**
 * What each partner owes or is owed in each shop. Customers and suppliers alike have a balance above 0 when
 * there is something left to pay.
 */

import {
  type BalanceFlow,
  buildPartnerArBalanceCentsSql,
  calculatePartnerNetBalanceFromArFlows,
  type PartnerType,
  partnerArBalanceFromCents,
} from '@corvane/shared/ledger'
import { safeAdd } from '@corvane/shared/money'
import { groupBy } from '@corvane/shared/records'
import {
  projectionRowsRequireRebuild,
  readRowNumber,
  readRowString,
  type SqlRow,
} from './projectionRows'

/**
 * One account. The same partner id in two shops, or as customer and as supplier, makes separate
 * rows.
 */
export interface PartnerAccountBalanceRow {
  readonly shopId: string
  readonly partnerType: PartnerType
  readonly partnerId: string
  readonly balance: number
}

/** By partner id. */
export type PartnerBalances = Readonly<Record<string, number>>

interface PartnerFlow extends BalanceFlow {
  readonly partnerId: string
}

/**
 * An absolute difference, far below one cent, so it absorbs floating-point noise but no real
 * amount.
 */
export const PARTNER_ACCOUNT_PROJECTION_BALANCE_TOLERANCE = 0.000001

/** Value: tenant. */
export const PARTNER_ACCOUNT_PROJECTION_EXPECTED_SQL = balancesSql(
  'partner_ar_flows WHERE tenant_id = ? AND is_deleted = 0',
)

/** Values: tenant, list of partners. The "+" leaves the choice of an index to the partners. */
export const NAMED_PARTNERS_BALANCES_SQL = balancesSql(
  `partner_ar_flows WHERE +tenant_id = ? AND partner_id IN (SELECT value FROM json_each(?))
  AND is_deleted = 0`,
)

/** Values: tenant, list of partners, list of new flows. A balance stands for all flows before them. */
export const ADJUSTED_PARTNERS_BALANCES_SQL = balancesSql(`(
    SELECT shop_id, partner_type, partner_id,
      CASE partner_type WHEN 'supplier' THEN -balance ELSE balance END AS amount
    FROM partner_account_balances
    WHERE +tenant_id = ? AND partner_id IN (SELECT value FROM json_each(?))
    UNION ALL
    SELECT value->>'shop_id', value->>'partner_type', value->>'partner_id', value->>'amount'
    FROM json_each(?)
  )`)

/** Value: tenant. */
export const PARTNER_ACCOUNT_PROJECTION_ACTUAL_SQL = `
  SELECT shop_id AS shopId,
    partner_type AS partnerType,
    partner_id AS partnerId,
    balance
  FROM partner_account_balances
  WHERE tenant_id = ?`

/**
 * Both lists must belong to the same tenant, because the key that pairs their rows doesn't contain
 * one.
 */
export function partnerAccountProjectionRequiresRebuild(
  expectedRows: readonly PartnerAccountBalanceRow[],
  actualRows: readonly PartnerAccountBalanceRow[],
): boolean {
  return projectionRowsRequireRebuild(expectedRows, actualRows, partnerScopeKey, haveSameBalance)
}

export function partnerScopeKey(row: PartnerAccountBalanceRow): string {
  return `${row.shopId}:${row.partnerType}:${row.partnerId}`
}

/**
 * For rows of the queries made by `balancesSql`, whose sums still have the sign of the flows. The
 * partner type decides the sign of the balance: a supplier's flows of -200.1 come out as 200.1.
 */
export function mapPartnerAccountProjectionExpectedRows(
  rows: readonly SqlRow[],
): readonly PartnerAccountBalanceRow[] {
  return rows.map((row) => {
    const account = readAccount(row)
    const cents = readRowNumber(row, 'balanceCents', 'balance_cents')
    return { ...account, balance: partnerArBalanceFromCents(cents, account.partnerType) }
  })
}

/**
 * Stored balances already have their final sign and unit, so they are taken as they are. Reading
 * them with the mapper for expected rows would convert them a second time.
 */
export function mapPartnerAccountProjectionActualRows(
  rows: readonly SqlRow[],
): readonly PartnerAccountBalanceRow[] {
  return rows.map((row) => ({
    ...readAccount(row),
    balance: readRowNumber(row, 'balance'),
  }))
}

export function groupRecordsByPartnerId<Row extends { readonly partnerId: string }>(
  records: readonly Row[],
): Readonly<Record<string, readonly Row[]>> {
  return Object.fromEntries(groupBy(records, (record) => record.partnerId))
}

/** The flows are those of one partner. */
export const computePartnerAccountBalanceFromFlows = calculatePartnerNetBalanceFromArFlows

/**
 * The given type applies to every flow, so customers and suppliers need separate calls: flows of
 * -200 give 200 for a supplier and -200 for a customer.
 */
export function aggregatePartnerBalancesFromFlows(
  flows: readonly PartnerFlow[],
  partnerType: string,
): PartnerBalances {
  // Deleted flows go before the grouping, so a partner who has no others is absent from the result
  // instead of having 0.
  const partners = groupRecordsByPartnerId(flows.filter((flow) => !flow.isDeleted))
  return Object.fromEntries(
    Object.entries(partners).map(([partnerId, flowsOfPartner]) => [
      partnerId,
      computePartnerAccountBalanceFromFlows(flowsOfPartner, partnerType),
    ]),
  )
}

/** In one shop, or without a shop in all of them together. */
export function aggregatePartnerBalancesFromProjectionRows(
  rows: readonly { readonly partnerId: string; readonly balance: number }[],
  shopId: string | undefined,
): PartnerBalances {
  // With a shop, the rows must already be those of that shop, as nothing here checks it and a
  // later row of a partner replaces an earlier one. Without a shop, 0.1 and 0.2 in two shops
  // become 0.3.
  const balances = new Map<string, number>()
  for (const { partnerId, balance } of rows) {
    balances.set(partnerId, shopId ? balance : safeAdd(balances.get(partnerId) ?? 0, balance))
  }
  return Object.fromEntries(balances)
}

/** Who has paid everything has a balance too, of 0. */
function balancesSql(flows: string): string {
  // The argument is placed right after FROM, so it may be a table with its own WHERE or a
  // subquery. It must offer shop_id, partner_type, partner_id and amount, with amounts signed as
  // in the flows. That is why a supplier's stored balance is negated before new flows are added to
  // it.
  return `
  SELECT shop_id AS shopId,
    partner_type AS partnerType,
    partner_id AS partnerId,
    ${buildPartnerArBalanceCentsSql('amount')} AS balanceCents
  FROM ${flows}
  GROUP BY shop_id, partner_type, partner_id`
}

function readAccount(row: SqlRow) {
  const partnerType = readRowString(row, 'partnerType', 'partner_type')
  // Any type other than supplier, an unknown one included, is read as customer.
  return {
    shopId: readRowString(row, 'shopId', 'shop_id'),
    partnerType: partnerType === 'supplier' ? partnerType : 'customer',
    partnerId: readRowString(row, 'partnerId', 'partner_id'),
  } as const
}

function haveSameBalance(
  expected: PartnerAccountBalanceRow,
  actual: PartnerAccountBalanceRow,
): boolean {
  // Taken as an absolute value, so a balance too high counts like one too low.
  const difference = Math.abs(expected.balance - actual.balance)
  return difference <= PARTNER_ACCOUNT_PROJECTION_BALANCE_TOLERANCE
}
