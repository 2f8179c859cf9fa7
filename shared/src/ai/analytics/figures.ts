/** How the figures of cards, and the change between two of them, are written. */

import { formatAmountCompact, formatAmountFixed } from '../../money/amountText'
import { safeDivide } from '../../money/cents'
import type { AnalyticsCardScalar } from './payloads'

export function isAnalyticsCardScalar(value: unknown): value is AnalyticsCardScalar {
  return typeof value === 'string' || typeof value === 'number'
}

/** Whole numbers stay whole, others show two decimals. */
export function formatAnalyticsCardScalar(value: AnalyticsCardScalar): string {
  if (typeof value === 'string') return value.trim()
  const format = Number.isInteger(value) ? formatAmountCompact : formatAmountFixed
  return format(value, { grouping: true })
}

/** Nothing when a figure can't be read, or when there was nothing to grow from. */
export function computeCompareDeltaPercent(
  baseline: AnalyticsCardScalar,
  current: AnalyticsCardScalar,
): string | undefined {
  const before = Number(baseline)
  const change = Number(current) - before
  if (!Number.isFinite(change) || before === 0) return undefined
  const percent = safeDivide(Math.abs(change) * 100, Math.abs(before), 1).toFixed(1)
  return `${signOf(change)}${percent}%`
}

function signOf(change: number): string {
  if (change === 0) return ''
  return change > 0 ? '+' : '-'
}
