/** What a partner owes is never stored: it is the sum of the partner's flows, here and in SQL. */

import { asCents, centsToYuan, safeAdd, safeSubtract } from '../../money/cents'
import { sqlRoundHalfUpCents } from '../../money/moneySql'
import {
  type RowNumber,
  type RowTime,
  sumAmounts,
  toDebtSnapshotDate,
  toDebtSnapshotNumber,
} from '../rowValues'
import { sumBy } from '../sumBy'
import { inPartnerTerms } from './moneyFlows'
import { isOpeningBalanceSource, type OpeningBalanceFlow } from './openingBalance'

export interface BalanceFlow {
  readonly amount: RowNumber
  readonly isDeleted?: boolean | null | undefined
}

export interface DatedPartnerFlow extends BalanceFlow, OpeningBalanceFlow {
  readonly occurredAt?: RowTime
}

export interface CustomerSettlement {
  readonly totalReceivable: number
  readonly totalReceived: number
  readonly balance: number
}

export interface SupplierSettlement {
  readonly totalPayable: number
  readonly totalPaid: number
  readonly balance: number
}

export interface StatementBalances {
  readonly openingBalance: number
  readonly closingBalance: number
  readonly periodAccountIncrease: number
  readonly periodAccountDecrease: number
}

export interface PartnerPeriod extends StatementBalances {
  readonly initialBalance: number
}

export type PartnerFlowSelection =
  | { readonly kind: 'initial' }
  | ({ readonly kind: 'period' } & PeriodBounds)
  | ({ readonly kind: 'balance' } & BalanceBounds)

export interface PeriodBounds {
  readonly start?: Date | null | undefined
  readonly end?: Date | null | undefined
}

export interface BalanceBounds {
  readonly before?: Date | null | undefined
  readonly through?: Date | null | undefined
}

export interface RestatedBalanceOptions extends BalanceBounds {
  readonly openingOnly?: boolean | undefined
}

export function calculateBalanceFromFlows(flows: readonly BalanceFlow[]): number {
  return sumAmounts(flows.filter(isLive))
}

export function calculateCustomerSettlementFromArFlows(
  flows: readonly BalanceFlow[],
): CustomerSettlement {
  const { raised, lowered } = splitBySign(flows)
  return { totalReceivable: raised, totalReceived: lowered, balance: safeSubtract(raised, lowered) }
}

export function calculateSupplierSettlementFromArFlows(
  flows: readonly BalanceFlow[],
): SupplierSettlement {
  const { raised, lowered } = splitBySign(flows)
  return {
    totalPayable: lowered,
    totalPaid: raised,
    balance: calculateSupplierBalanceFromTotals(lowered, raised),
  }
}

export function calculateSupplierBalanceFromTotals(payable: number, paid: number): number {
  return safeSubtract(payable, paid)
}

export function calculatePartnerNetBalanceFromArFlows(
  flows: readonly BalanceFlow[],
  partnerType: string,
): number {
  return partnerType === 'customer'
    ? calculateCustomerSettlementFromArFlows(flows).balance
    : calculateSupplierSettlementFromArFlows(flows).balance
}

/** What is owed in all; partners who are in credit don't make it less. */
export function sumPositivePartnerBalances(balances: readonly number[]): number {
  return sumBy(
    balances.filter((balance) => balance > 0),
    (balance) => balance,
  )
}

export function summarizePartnerStatementBalances(
  partnerType: string,
  flows: {
    readonly openingFlows: readonly BalanceFlow[]
    readonly periodFlows: readonly BalanceFlow[]
    readonly closingFlows: readonly BalanceFlow[]
  },
): StatementBalances {
  return {
    openingBalance: inPartnerTerms(partnerType, calculateBalanceFromFlows(flows.openingFlows)),
    closingBalance: inPartnerTerms(partnerType, calculateBalanceFromFlows(flows.closingFlows)),
    ...accountChanges(flows.periodFlows, partnerType),
  }
}

export function buildPartnerArBalanceCentsSql(amountColumn: string): string {
  return `SUM(${sqlRoundHalfUpCents(amountColumn)})`
}

export function partnerArBalanceFromCents(cents: number, partnerType: string): number {
  return inPartnerTerms(partnerType, centsToYuan(asCents(cents)))
}

export function assertPartnerFlowSelection(selection: PartnerFlowSelection): void {
  if (selection.kind === 'initial') return
  const [from, to] =
    selection.kind === 'period'
      ? [selection.start, selection.end]
      : [selection.before, selection.through]
  if ([from, to].some((bound) => bound && !toDebtSnapshotDate(bound))) {
    throw new Error('Invalid business date')
  }
  if (selection.kind === 'period' && from && to && from > to) {
    throw new Error('Business period starts after its end')
  }
}

/** Opening flows belong to every balance and to no period, whenever they were written. */
export function selectPartnerFlowRows<Flow extends DatedPartnerFlow>(
  flows: readonly Flow[],
  selection: PartnerFlowSelection,
): readonly Flow[] {
  assertPartnerFlowSelection(selection)
  return flows.filter((flow) => isLive(flow) && isSelected(flow, selection))
}

export function selectRestatedBalanceFlows<Flow extends DatedPartnerFlow>(
  flows: readonly Flow[],
  options: RestatedBalanceOptions = {},
): readonly Flow[] {
  const { openingOnly, before, through } = options
  return selectPartnerFlowRows(
    flows,
    openingOnly ? { kind: 'initial' } : { kind: 'balance', before, through },
  )
}

/** The balance at a time, as if today's opening balance had always stood. */
export function calculateRestatedPartnerBalance(
  flows: readonly DatedPartnerFlow[],
  partnerType: string,
  options: RestatedBalanceOptions = {},
): number {
  return inPartnerTerms(partnerType, sumAmounts(selectRestatedBalanceFlows(flows, options)))
}

export function calculatePartnerPeriod(
  flows: readonly DatedPartnerFlow[],
  partnerType: string,
  period: PeriodBounds,
): PartnerPeriod {
  const periodFlows = selectPartnerFlowRows(flows, { kind: 'period', ...period })
  const changes = accountChanges(periodFlows, partnerType)
  const { periodAccountIncrease: increase, periodAccountDecrease: decrease } = changes
  const initialBalance = calculateRestatedPartnerBalance(flows, partnerType, { openingOnly: true })
  const openingBalance = period.start
    ? calculateRestatedPartnerBalance(flows, partnerType, { before: period.start })
    : initialBalance
  return Object.freeze({
    initialBalance,
    openingBalance,
    ...changes,
    closingBalance: safeAdd(openingBalance, safeSubtract(increase, decrease)),
  })
}

function isSelected(flow: DatedPartnerFlow, selection: PartnerFlowSelection): boolean {
  const isOpening = isOpeningBalanceSource(flow)
  if (selection.kind === 'initial') return isOpening
  if (isOpening) return selection.kind === 'balance'
  const time = toDebtSnapshotDate(flow.occurredAt)
  if (!time) return false
  if (selection.kind === 'period') {
    const { start, end } = selection
    return (!start || time >= start) && (!end || time <= end)
  }
  const { before, through } = selection
  return (!before || time < before) && (!through || time <= through)
}

function isLive(flow: BalanceFlow): boolean {
  return !flow.isDeleted
}

/** How far a period put up, and down, what is owed. */
function accountChanges(flows: readonly BalanceFlow[], partnerType: string) {
  const { raised, lowered } = splitBySign(flows)
  return partnerType === 'supplier'
    ? { periodAccountIncrease: lowered, periodAccountDecrease: raised }
    : { periodAccountIncrease: raised, periodAccountDecrease: lowered }
}

function splitBySign(flows: readonly BalanceFlow[]) {
  const live = flows.filter(isLive)
  const raised = live.filter((flow) => toDebtSnapshotNumber(flow.amount) > 0)
  const lowered = live.filter((flow) => toDebtSnapshotNumber(flow.amount) < 0)
  // Negated as a sum: a half cent must round as it does in the query.
  return { raised: sumAmounts(raised), lowered: 0 - sumAmounts(lowered) }
}
