/** The house style of amounts and quantities on screens, receipts and shared pictures. */

export interface AmountDisplayOptions {
  /** "compact" drops trailing zeros, "fixed" always shows two decimals. */
  readonly mode?: 'compact' | 'fixed' | undefined
  /** "2,730" */
  readonly grouping?: boolean | undefined
  /**
   * Puts ¥ in front. formatSignedAmount ignores this option and shows ¥ regardless.
   */
  readonly currency?: boolean | undefined
}

/**
 * Sign and color follow the rounded text, not the raw value, so the three always agree.
 */
export interface SignedAmount {
  readonly text: string
  readonly sign: 'positive' | 'negative' | 'zero'
  readonly color: string
}

/**
 * Formats the size without its sign and adds the minus afterwards: -3 with currency becomes "¥-3",
 * while -0.004 becomes plain "0".
 */
export function formatAmountDisplay(value: number, options: AmountDisplayOptions = {}): string {
  const digits = formatDigits(Math.abs(value), options)
  const prefix = options.currency ? '¥' : ''
  const minus = value < 0 && !isZeroText(digits) ? '-' : ''
  return prefix + minus + digits
}

/**
 * The mode comes after the spread, so it overrides one given by the caller. The next wrappers fix
 * mode and currency in the same way.
 */
export function formatAmountCompact(value: number, options?: AmountDisplayOptions): string {
  return formatAmountDisplay(value, { ...options, mode: 'compact' })
}

export function formatAmountFixed(value: number, options?: AmountDisplayOptions): string {
  return formatAmountDisplay(value, { ...options, mode: 'fixed' })
}

export function formatCurrencyCompact(value: number, options?: AmountDisplayOptions): string {
  return formatAmountDisplay(value, { ...options, mode: 'compact', currency: true })
}

export function formatCurrencyFixed(value: number, options?: AmountDisplayOptions): string {
  return formatAmountDisplay(value, { ...options, mode: 'fixed', currency: true })
}

export function formatQuantityDisplay(value: number, options?: AmountDisplayOptions): string {
  return formatAmountDisplay(value, { ...options, mode: 'compact', currency: false })
}

/**
 * Only the lower price carries the currency: 12 and 30 give "¥12-30". The caller must pass them in
 * order; they are not swapped.
 */
export function formatPriceRange(lowest: number, highest: number): string {
  return `${formatCurrencyCompact(lowest)}-${formatAmountCompact(highest)}`
}

/** For an amount whose label already says whether money comes or goes. */
export function formatLabeledImpactAmount(value: number, options?: AmountDisplayOptions): string {
  return formatCurrencyCompact(Math.abs(value), options)
}

/**
 * Unlike formatAmountDisplay it defaults to two decimals with grouping, and puts the sign before
 * the currency: -1234.5 becomes "-¥1,234.50".
 */
export function formatSignedAmount(
  value: number,
  { mode = 'fixed', grouping = true }: AmountDisplayOptions = {},
): SignedAmount {
  const digits = formatDigits(Math.abs(value), { mode, grouping })
  if (isZeroText(digits)) return { text: `¥${digits}`, sign: 'zero', color: '#8E8E93' }
  return value < 0
    ? { text: `-¥${digits}`, sign: 'negative', color: '#FF3B30' }
    : { text: `+¥${digits}`, sign: 'positive', color: '#34C759' }
}

export function formatSalesExchangePieceSummary(pieces: {
  readonly returnQuantity: number
  readonly outQuantity: number
}): string {
  return `退${formatAmountCompact(pieces.returnQuantity)}件 换${formatAmountCompact(pieces.outQuantity)}件`
}

/** Number formatting crosses into the platform on phones, too slow for every row of a long list. */
const formattedDigits = new Map<string, string>()
/**
 * On reaching this size the whole cache is emptied, which needs no record of what was used last.
 */
const MOST_CACHED = 512

/**
 * Expects a size without sign, as callers add their own. The key must name whatever shapes the
 * text; an option left out of it would bring back the text of another style.
 */
function formatDigits(size: number, { mode = 'compact', grouping }: AmountDisplayOptions): string {
  const useGrouping = grouping === true
  const key = `${size}|${mode}|${useGrouping ? 1 : 0}`
  const known = formattedDigits.get(key)
  if (known !== undefined) return known

  const digits = numberFormat(mode, useGrouping).format(size)
  if (formattedDigits.size >= MOST_CACHED) formattedDigits.clear()
  formattedDigits.set(key, digits)
  return digits
}

/**
 * Two modes with or without grouping make at most four formatters, so this map needs no limit.
 */
const numberFormats = new Map<string, Intl.NumberFormat>()

function numberFormat(mode: 'compact' | 'fixed', useGrouping: boolean): Intl.NumberFormat {
  const key = `${mode}|${useGrouping}`
  const known = numberFormats.get(key)
  if (known) return known
  const format = new Intl.NumberFormat('zh-CN', {
    minimumFractionDigits: mode === 'fixed' ? 2 : 0,
    maximumFractionDigits: 2,
    useGrouping,
  })
  numberFormats.set(key, format)
  return format
}

/** What rounds to nothing has no direction: no "-0" in red. */
function isZeroText(digits: string): boolean {
  // A grouped text such as "1,234.50" reads as NaN, which is not 0 either, so the answer is still
  // right.
  return Number(digits) === 0
}
