/** What an exchange remembers beside its goods, and the money that follows from it. */

import { formatAmountCompact, parseMoney, safeSubtract } from '@corvane/shared/money'

export type ExchangePane = 'return' | 'out'

export interface PaneFocus {
  readonly active: ExchangePane
}

/** "auto" until the user has typed an amount. */
export type ActualCashState =
  { readonly mode: 'auto' } | { readonly mode: 'manual'; readonly input: string }

/** Goods from a sale come back from whom they were sold to. */
export type CustomerLock =
  { readonly locked: false } | { readonly locked: true; readonly customerId: string }

export function actualCashAuto(): ActualCashState {
  return { mode: 'auto' }
}

export function actualCashManual(input: string): ActualCashState {
  return { mode: 'manual', input }
}

export function getDefaultActualCashValue(net: number): string {
  return formatAmountCompact(Math.abs(net))
}

export function getDisplayedActualCashValue(
  state: ActualCashState,
  net: number,
  fillWithNet = false,
): string {
  if (state.mode === 'manual') return formatAmountCompact(parseMoney(state.input))
  return fillWithNet ? getDefaultActualCashValue(net) : ''
}

export function getActualCashAmount(
  state: ActualCashState,
  net: number,
  fillWithNet = false,
): number {
  if (state.mode === 'manual') return parseMoney(state.input)
  return fillWithNet ? Math.abs(net) : 0
}

/**
 * Below 0 when the shop pays. The user types a size, which goes the way of the net; with a walk-in customer
 * nothing stays open, whatever was typed.
 */
export function resolveSignedPaidAmountForSubmit({
  actualCashState,
  netAmount,
  isWalkInRetail,
}: {
  readonly actualCashState: ActualCashState
  readonly netAmount: number
  readonly isWalkInRetail: boolean
}): number {
  if (isWalkInRetail) return netAmount
  const amount = getActualCashAmount(actualCashState, netAmount)
  return netAmount < 0 ? safeSubtract(0, amount) : amount
}

export function salesExchangeSuccessPaidLabel(paidAmount: number): string {
  return paidAmount < 0 ? '实退金额' : '实收金额'
}

export function paneFocus(pane: ExchangePane): PaneFocus {
  return { active: pane }
}

export function focusPaneOn(focus: PaneFocus, pane: ExchangePane): PaneFocus {
  return focus.active === pane ? focus : paneFocus(pane)
}

export function customerUnlocked(): CustomerLock {
  return { locked: false }
}

export function customerLocked(customerId: string): CustomerLock {
  return { locked: true, customerId }
}

export function isCustomerLocked(lock: CustomerLock): boolean {
  return lock.locked
}
