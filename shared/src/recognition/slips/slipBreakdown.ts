/** The colours and sizes of one product on a slip, with their quantities and prices. */

import { isPurchaseOcrSkuAbsentRow, SKIP_SKU_ATTRIBUTE_NAMES } from '../../catalog/codes/codes'
import { normalizeSkuRefinementHint } from '../../catalog/matrix/skuHint'
import { resolveSkuPriceShapeModeFromLines } from '../../catalog/pricing/priceShape'
import { formatAmountCompact, formatCurrencyCompact } from '../../money/amountText'
import { safeDivide, sumLineAmounts } from '../../money/cents'
import { groupBy } from '../../records/groupBy'
import type { PurchaseOcrParsedLine } from './parseSlip'

export interface OcrSkuBreakdownLine {
  readonly colorName: string
  readonly sizeName: string
  /**
   * 0 stands for a quantity that could not be read, and resolveScaledSkuBreakdown fills it from
   * what is left over.
   */
  readonly quantity: number
  readonly unitPrice: number | undefined
}

export interface BrokenDownRow {
  readonly quantity: number
  readonly unitPrice?: number | undefined
  readonly skuBreakdown?: readonly OcrSkuBreakdownLine[] | undefined
}

/** Undefined when the line names no colour and no size. Red goods in 均码 are red, and not split by size. */
export function purchaseOcrParsedLineToSkuBreakdownLine({
  quantity,
  unitPrice,
  ...written
}: PurchaseOcrParsedLine): OcrSkuBreakdownLine | undefined {
  const { hint } = normalizeSkuRefinementHint(written)
  const colorName = hint?.colorName ?? SKIP_SKU_ATTRIBUTE_NAMES.COLOR
  const sizeName = hint?.sizeName ?? SKIP_SKU_ATTRIBUTE_NAMES.SIZE
  if (isPurchaseOcrSkuAbsentRow(colorName, sizeName)) return undefined
  // Half a piece was misread.
  const isRead = Number.isSafeInteger(quantity) && quantity > 0
  // The line stays with its colour, size and price even when its quantity is of no use: 2.5 and −3
  // both become 0.
  return { colorName, sizeName, quantity: isRead ? quantity : 0, unitPrice }
}

/** Each colour and size once. One that the slip prices twice has no price, and a message that asks for it. */
export function normalizeOcrSkuBreakdown(lines: readonly OcrSkuBreakdownLine[]): {
  readonly breakdown: readonly OcrSkuBreakdownLine[]
  readonly mixedPriceHint: string | undefined
} {
  // The null character between the two names keeps pairs apart that would otherwise run together,
  // such as AB with C and A with BC.
  const groups = groupBy(lines, ({ colorName, sizeName }) => `${colorName}\u0000${sizeName}`)
  const hints: string[] = []
  const breakdown = [...groups.values()].map((group) => {
    // The set drops repeated prices, and lines without a price do not count as a conflict: 30,
    // none and 30 leave only 30.
    const [first, ...otherPrices] = new Set(
      group.flatMap(({ unitPrice }) => (unitPrice === undefined ? [] : [unitPrice])),
    )
    const [{ colorName, sizeName }] = group
    if (otherPrices.length > 0) {
      // Sorted by number, since the default sort would put 100 before 20. The first price on the
      // slip is kept for the end of the message, even when it is not the lowest.
      const dearer = otherPrices.sort((a, b) => a - b).map((price) => `¥${price}`)
      const name = [colorName, sizeName].filter(Boolean).join('/')
      hints.push(`${name} 识别到 ${dearer.join('、')} 与 ¥${first}，请明确单价后再确认`)
    }
    // Quantities add up even when the prices disagree; only the price is withheld.
    const quantity = group.reduce((sum, other) => sum + other.quantity, 0)
    return { colorName, sizeName, quantity, unitPrice: otherPrices.length > 0 ? undefined : first }
  })
  return { breakdown, mixedPriceHint: hints.join('；') || undefined }
}

/**
 * The breakdown as it follows a quantity that the user has changed. Lines whose own could not be read get what the
 * others leave.
 */
export function resolveScaledSkuBreakdown({
  skuBreakdown = [],
  quantity,
}: BrokenDownRow): readonly OcrSkuBreakdownLine[] {
  if (quantity <= 0) return []
  const total = skuBreakdown.reduce((sum, line) => sum + line.quantity, 0)
  if (skuBreakdown.length === 0 || total === quantity) return skuBreakdown
  const unread = skuBreakdown.filter((line) => line.quantity === 0)
  const left = quantity - total
  // Lines that were read keep their quantities here. When they already exceed the new quantity,
  // nothing is left to hand out and all are scaled below instead.
  if (unread.length > 0 && left > 0) {
    return skuBreakdown
      .map((line) => {
        const place = unread.indexOf(line)
        // Shares out whole pieces that add up to exactly what is left, the later lines getting the
        // odd ones: 5 pieces for two lines give 2 and 3. With 1 piece for three lines, two get 0
        // and are filtered out.
        return place < 0 ? line : { ...line, quantity: Math.floor((left + place) / unread.length) }
      })
      .filter((line) => line.quantity > 0)
  }
  // The total cannot be 0 here: then every line would be unread, and the branch above would have
  // returned.
  const quantities = skuBreakdown.map((line) => Math.round((line.quantity / total) * quantity))
  let rest = quantity - quantities.reduce((sum, each) => sum + each, 0)
  // Rounding can miss the quantity by a few pieces, which are added or taken one at a time from
  // the first line on. Three lines of 1 scaled to 5 round to 2, 2, 2, and the surplus piece makes
  // them 1, 2, 2. The quantity must be whole for the rest to reach 0.
  for (let index = 0; rest !== 0; index = (index + 1) % quantities.length) {
    const current = quantities[index] ?? 0
    // A line already at 0 is passed over, so none falls below zero.
    const change = rest > 0 ? 1 : current > 0 ? -1 : 0
    quantities[index] = current + change
    rest -= change
  }
  return skuBreakdown
    .map((line, index) => ({ ...line, quantity: quantities[index] ?? 0 }))
    .filter((line) => line.quantity > 0)
}

export function isMixedPriceOcrRow({ skuBreakdown = [] }: BrokenDownRow): boolean {
  return resolveSkuPriceShapeModeFromLines(skuBreakdown) === 'mixed'
}

/** The mean price of the goods; undefined while one of them has none. */
export function deriveOcrRowUnitPriceSummary(row: BrokenDownRow): number | undefined {
  const { skuBreakdown = [], unitPrice } = row
  if (skuBreakdown.length === 0) return unitPrice
  // Must come before the mean, because amountOfBreakdown counts a missing price as 0 and would
  // pull the mean down.
  if (skuBreakdown.some((line) => line.unitPrice === undefined)) return undefined
  const pieces = skuBreakdown.reduce((sum, line) => sum + line.quantity, 0)
  // Without any pieces there is nothing to weigh the prices by, nor to divide by, so the first one
  // stands.
  if (pieces === 0) return skuBreakdown[0]?.unitPrice
  // Weighted by pieces: 2 at 30 and 1 at 60 make 120 for 3 pieces, a mean of 40 and not 45.
  return safeDivide(amountOfBreakdown(skuBreakdown), pieces)
}

export function amountOfBreakdown(lines: readonly OcrSkuBreakdownLine[]): number {
  return sumLineAmounts(lines.map(({ unitPrice = 0, quantity }) => ({ unitPrice, quantity })))
}

/**
 * Shows the span of the prices whatever their quantities, unlike the mean above.
 */
export function formatOcrMultiSkuUnitPriceSummary(row: BrokenDownRow): string {
  const prices = (row.skuBreakdown ?? []).map(({ unitPrice }) => unitPrice)
  const known = prices.filter((price) => price !== undefined)
  if (known.length < prices.length) return '含未定价规格'
  // Without prices these are Infinity and −Infinity, but the next check returns before they are
  // used.
  const [lowest, highest] = [Math.min(...known), Math.max(...known)]
  if (known.length === 0) {
    return row.unitPrice === undefined ? '未定价' : formatCurrencyCompact(row.unitPrice)
  }
  return lowest === highest
    ? formatCurrencyCompact(lowest)
    : `${formatCurrencyCompact(lowest)}~${formatAmountCompact(highest)}`
}
