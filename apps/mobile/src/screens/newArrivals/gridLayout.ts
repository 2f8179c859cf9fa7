/** How the posts fill the room that the home leaves. */

export const COLUMNS = 3
export const GRID_GAP = 6

const PAGE_INSET = 12
const GRID_INSET = 4
const TEXT_HEIGHT = 34
/** What stands above the grid. */
const RESERVED_HEIGHT = 370
const FEWEST_ROWS = 2

export interface GridLayout {
  readonly cardWidth: number
  readonly visibleRows: number
  readonly previewHeight: number
}

export function computeGridLayout(window: {
  readonly width: number
  readonly height: number
}): GridLayout {
  const gaps = GRID_GAP * (COLUMNS - 1)
  const cardWidth = (window.width - 2 * PAGE_INSET - 2 * GRID_INSET - gaps) / COLUMNS
  const rowHeight = cardWidth + TEXT_HEIGHT + GRID_GAP
  const fitting = Math.floor((window.height - RESERVED_HEIGHT) / rowHeight)
  const visibleRows = Math.max(FEWEST_ROWS, fitting)
  return { cardWidth, visibleRows, previewHeight: visibleRows * rowHeight }
}

/** The posts three to a row; the last row may be shorter. */
export function cutIntoRows<Item>(items: readonly Item[]): readonly (readonly Item[])[] {
  const count = Math.ceil(items.length / COLUMNS)
  return Array.from({ length: count }, (_, row) => items.slice(row * COLUMNS, (row + 1) * COLUMNS))
}
