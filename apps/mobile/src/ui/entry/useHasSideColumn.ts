import { isLowWindow } from '../density/density'
import { useLayoutDimensions } from '../density/LayoutProvider'

/** Of the column that holds the search, what it has found, and the summary. */
export const SIDE_COLUMN_WIDTH = 440

const LEAST_WINDOW_WIDTH = 1200

/** Whether the bars of a document that is being entered stand beside its lines: a wide window has little height. */
export function useHasSideColumn(): boolean {
  const { width, height } = useLayoutDimensions()
  return width >= LEAST_WINDOW_WIDTH && !isLowWindow(height)
}
