/** How large a figure can stand in its cell of the ticket, by the printed width of its text. */

import { getDisplayWidth } from '../../../printing/paper/width'

export const TICKET_WIDTH = 420
export const TICKET_PADDING = 16
export const BASE_FONT_SIZE = 12

const CONTENT_WIDTH = TICKET_WIDTH - 2 * TICKET_PADDING
const SMALLEST_FONT_SIZE = 9
/** Of one column, in letters of any size. */
const EM_PER_COLUMN = 5 / 9
const CELL_PADDING = 6

/** `share` is the cell's part of the row. What doesn't fit even in the smallest letters goes on below, uncut. */
export function fitCellFontSize(text: string, share: number): number {
  const columns = Math.max(1, getDisplayWidth(text))
  const largest = Math.floor((CONTENT_WIDTH * share - CELL_PADDING) / (columns * EM_PER_COLUMN))
  return Math.min(BASE_FONT_SIZE, Math.max(SMALLEST_FONT_SIZE, largest))
}
