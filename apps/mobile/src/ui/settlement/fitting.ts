/** One font size for the amounts of a settlement row, so that the longest of them still fits its cell. */

import { SETTLEMENT_FONT_CAPS } from '../density/tables'

export const SETTLEMENT_VALUE_MAX_FONT = SETTLEMENT_FONT_CAPS.compact.max
export const SETTLEMENT_VALUE_MIN_FONT = SETTLEMENT_FONT_CAPS.compact.min
export const SETTLEMENT_VALUE_SAFETY_MARGIN = 6
export const SETTLEMENT_GRID_EDGE_PADDING = 8
export const SETTLEMENT_GRID_COLUMN_GAP = 6
export const SETTLEMENT_GRID_HORIZONTAL_PADDING = 16

const ESTIMATED_LETTER_WIDTH = 0.62
const INPUT_OVERHEAD = 10
const INPUT_ICON_OVERHEAD = 18

export function computeCellFontSize(
  textWidth: number,
  containerWidth: number,
  maxFont: number,
  minFont: number,
  fixedOverhead: number,
  safetyMargin = SETTLEMENT_VALUE_SAFETY_MARGIN,
): number {
  if (containerWidth <= 0 || textWidth <= 0) return maxFont
  const available = containerWidth - fixedOverhead - safetyMargin
  if (available <= 0) return minFont
  const size = Math.floor(maxFont * Math.min(1, available / textWidth))
  if (available >= textWidth) return Math.max(minFont, size)
  // A size less keeps the last digit off the edge; two where the amount is far wider than its cell.
  const reserve = textWidth > containerWidth * 1.15 ? 2 : 1
  return Math.max(minFont, size - reserve)
}

export function computeSettlementRowFontSize(
  cellFontSizes: readonly number[],
  maxFont: number,
  minFont: number,
): number {
  return Math.max(minFont, Math.min(maxFont, ...cellFontSizes))
}

export function estimateTextWidthAtMaxFont(text: string, fontSize: number): number {
  return text.length * fontSize * ESTIMATED_LETTER_WIDTH
}

export function resolveLayoutTextWidth(
  measuredWidth: number,
  text: string,
  fontSize: number,
): number {
  return Math.max(measuredWidth, estimateTextWidthAtMaxFont(text, fontSize))
}

/** What an editable amount loses of its cell: the frame around it, and the icon in it if it has one. */
export function settlementInputFixedOverhead(hasIcon = false): number {
  return hasIcon ? INPUT_OVERHEAD + INPUT_ICON_OVERHEAD : INPUT_OVERHEAD
}
