/** How many filters are in force, as the filter button of a list shows it. A range counts once. */

import type { PartnerStatementFilters } from '@corvane/shared/ledger'

/** A list uses those that its kind of document has. */
export interface OrderFilters {
  readonly startDate?: Date | undefined
  readonly endDate?: Date | undefined
  readonly supplierId?: string | undefined
  readonly customerId?: string | undefined
  readonly productBusinessId?: string | undefined
  readonly status?: string | undefined
  readonly exchangeType?: string | undefined
  readonly expenseType?: string | undefined
}

export function countOrderFilters({ startDate, endDate, ...filters }: OrderFilters): number {
  return countTrue([startDate || endDate, ...Object.values(filters)])
}

/** An amount of 0 is one. */
export function countPartnerStatementFilters({
  startDate,
  endDate,
  eventTypes = [],
  settlementStatuses = [],
  minAmount,
  maxAmount,
}: PartnerStatementFilters): number {
  return countTrue([
    startDate || endDate,
    eventTypes.length > 0,
    settlementStatuses.length > 0,
    minAmount !== undefined || maxAmount !== undefined,
  ])
}

function countTrue(conditions: readonly unknown[]): number {
  return conditions.filter(Boolean).length
}
