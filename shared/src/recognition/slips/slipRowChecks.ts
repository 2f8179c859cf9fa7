/** What keeps a row of a slip from being bought as it stands. */

import { lineAmount } from '../../money/cents'
import { isWritableUnitPrice } from '../../money/unitPrice'
import { isSameSlipAmount } from './businessFields'
import type { PendingOcrRow } from './pendingRows'
import { amountOfBreakdown, isMixedPriceOcrRow, resolveScaledSkuBreakdown } from './slipBreakdown'

type Row = Pick<PendingOcrRow, 'quantity' | 'unitPrice' | 'skuBreakdown' | 'ticketAmount'>

/**
 * Rejects fractions, `NaN` and infinite values as well as zero and less: 2.5 and 0 are both
 * invalid.
 */
export function hasInvalidOcrQuantity({ quantity }: Row): boolean {
  return !Number.isSafeInteger(quantity) || quantity <= 0
}

/**
 * A writable price on the row isn't enough, since a line of its breakdown may still lack one.
 */
export function hasInvalidOcrUnitPrice({ unitPrice, skuBreakdown }: Row): boolean {
  return !isWritableUnitPrice(unitPrice) || hasUnreadSkuPrice({ skuBreakdown })
}

/**
 * Lines with a quantity of 0 are passed over, as their price buys nothing.
 */
export function hasUnreadSkuPrice({ skuBreakdown }: Pick<Row, 'skuBreakdown'>): boolean {
  return skuBreakdown.some((line) => line.quantity > 0 && !isWritableUnitPrice(line.unitPrice))
}

export function getOcrBlockingIssueMessage(row: Row): string | undefined {
  // The faults are joined into one message: with both wrong it starts 数量和单价识别失败.
  const faults = [
    ...(hasInvalidOcrQuantity(row) ? ['数量'] : []),
    ...(hasInvalidOcrUnitPrice(row) ? ['单价'] : []),
  ]
  return faults.length === 0 ? undefined : `${faults.join('和')}识别失败，请核对后直接修改。`
}

/** Colours at different prices are added up one by one. */
export function resolveOcrRowDisplayAmount(row: Row): number {
  if (isMixedPriceOcrRow(row)) return amountOfBreakdown(resolveScaledSkuBreakdown(row))
  // A price that wasn't read counts as 0, so the row still has an amount to show and to compare.
  return lineAmount(row.unitPrice ?? 0, row.quantity)
}

/**
 * Compares the amount that is shown, so a row with mixed prices is checked by its breakdown and
 * not by its one unit price.
 */
export function isOcrAmountMismatch(row: Row): boolean {
  return !isSameSlipAmount(resolveOcrRowDisplayAmount(row), row.ticketAmount)
}
