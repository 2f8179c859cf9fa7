/** Documents, forms and details read badly across a wide screen: they stand in one column in its middle. */

export const CONTENT_MAX_WIDTH = 960

export const contentColumn = {
  width: '100%',
  maxWidth: CONTENT_MAX_WIDTH,
  alignSelf: 'center',
} as const

interface SidePaddings {
  readonly padding?: unknown
  readonly paddingHorizontal?: unknown
}

/**
 * The column for a recycled list, as room at its sides: so the list also scrolls under a mouse beside the column.
 * `width` is that of the list.
 */
export function columnPadding({ padding, paddingHorizontal }: SidePaddings, width: number) {
  const own = paddingHorizontal ?? padding
  const beside = Math.max(0, (width - CONTENT_MAX_WIDTH) / 2)
  return { paddingHorizontal: beside + (typeof own === 'number' ? own : 0) }
}
