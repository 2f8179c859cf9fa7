import type { ListHolder } from './listHandle'

export const FLASH_LIST_NEW_ITEM_VIEW_POSITION = 0.15
export const FLASH_LIST_NEW_ITEM_VIEW_OFFSET = 0
export const FLASH_LIST_EDIT_VIEW_POSITION = 0.15
export const FLASH_LIST_EDIT_VIEW_OFFSET = 8
export const FLASH_LIST_LOCATE_VIEW_POSITION = 0.5
export const FLASH_LIST_LOCATE_VIEW_OFFSET = 0
export const FLASH_LIST_COLLAPSE_VIEW_POSITION = 0
export const FLASH_LIST_COLLAPSE_VIEW_OFFSET = 0
export const SCROLL_TO_INDEX_FALLBACK_DELAY_MS = 100

const REPEAT_DELAY_MS = 80
/** Over longer ways the rows would rush past faster than they can be drawn. */
const LONGEST_GLIDE = 2_000
/**
 * Chrome, asked anew for the very place it is scrolling to, stops halfway. So every other request
 * goes a point further; the repeat always ends on the exact place.
 */
let extraOffset = 0

/** Where a row comes to rest: a share of the list's height from its top, and points beyond that. */
export interface RowPlace {
  readonly viewPosition: number
  readonly viewOffset: number
}

type RowScroller = ListHolder<
  | 'computeVisibleIndices'
  | 'getFirstItemOffset'
  | 'getLayout'
  | 'getWindowSize'
  | 'scrollToIndex'
  | 'scrollToOffset'
>

export function scrollToRow(list: RowScroller, index: number, wanted: RowPlace): void {
  if (index < 0) return
  let begun: number | undefined
  const scroll = () => {
    const place = withStartInSight(list, index, wanted)
    const offset = offsetInSight(list, index, place)
    // The list is on its way there, or the user has meanwhile scrolled elsewhere.
    if (offset !== undefined && offset === begun) return
    begun = offset
    if (offset !== undefined) {
      list.current?.scrollToOffset({ offset, animated: true })
      return
    }
    extraOffset = 1 - extraOffset
    const viewOffset = place.viewOffset + extraOffset + wayBeforeTheStart(list, index, place)
    void list.current?.scrollToIndex({ index, animated: true, ...place, viewOffset })
  }
  onNextFrame(() => {
    scroll()
    // The row may have grown meanwhile, or a new one has only now been drawn.
    setTimeout(scroll, REPEAT_DELAY_MS)
  })
}

/** A row that stands in sight as a whole stays where it is. */
export function revealRow(
  list: RowScroller & ListHolder<'getAbsoluteLastScrollOffset'>,
  index: number,
): void {
  onNextFrame(() => {
    const row = list.current?.getLayout(index)
    if (list.current && row) {
      const { getFirstItemOffset, getAbsoluteLastScrollOffset, getWindowSize } = list.current
      const top = getFirstItemOffset() + row.y - getAbsoluteLastScrollOffset()
      if (top >= 0 && top + row.height <= getWindowSize().height) return
    }
    scrollToRow(list, index, {
      viewPosition: FLASH_LIST_NEW_ITEM_VIEW_POSITION,
      viewOffset: FLASH_LIST_NEW_ITEM_VIEW_OFFSET,
    })
  })
}

/** Of a row that is higher than the list, the beginning tells what it is. */
function withStartInSight(
  { current: list }: RowScroller,
  index: number,
  place: RowPlace,
): RowPlace {
  const row = list?.getLayout(index)
  const isHigher = list && row && row.height > list.getWindowSize().height
  return isHigher ? { ...place, viewPosition: 0 } : place
}

/**
 * Where the list has to go for a row in sight. Asked for the row by its index, it would prepare a long way first, and
 * take back what the user has scrolled since.
 */
function offsetInSight(
  { current: list }: RowScroller,
  index: number,
  { viewPosition, viewOffset }: RowPlace,
): number | undefined {
  const row = list?.getLayout(index)
  if (!list || !row) return undefined
  const { startIndex, endIndex } = list.computeVisibleIndices()
  if (index < startIndex || index > endIndex) return undefined
  const above = (list.getWindowSize().height - row.height) * viewPosition
  return Math.max(0, list.getFirstItemOffset() + row.y - above + viewOffset)
}

/** The first rows can't come down to their place. Asked for it, the list would be sent to its start twice. */
function wayBeforeTheStart(
  { current: list }: RowScroller,
  index: number,
  { viewPosition, viewOffset }: RowPlace,
): number {
  const row = list?.getLayout(index)
  if (!list || !row) return 0
  const above = (list.getWindowSize().height - row.height) * viewPosition
  return Math.max(0, above - viewOffset - row.y - list.getFirstItemOffset())
}

export function scrollToListTop(
  list: ListHolder<'scrollToOffset' | 'getAbsoluteLastScrollOffset'>,
): void {
  onNextFrame(() => {
    const way = list.current?.getAbsoluteLastScrollOffset() ?? 0
    if (way > LONGEST_GLIDE)
      list.current?.scrollToOffset({ offset: LONGEST_GLIDE, animated: false })
    list.current?.scrollToOffset({ offset: 0, animated: true })
  })
}

/** Rows opened for editing go where the screen wants its new ones, unless it has no wish. */
export function resolveEditPlace(newItemPlace: RowPlace): RowPlace {
  const hasDefaults =
    newItemPlace.viewPosition === FLASH_LIST_NEW_ITEM_VIEW_POSITION &&
    newItemPlace.viewOffset === FLASH_LIST_NEW_ITEM_VIEW_OFFSET
  if (!hasDefaults) return newItemPlace
  return { viewPosition: FLASH_LIST_EDIT_VIEW_POSITION, viewOffset: FLASH_LIST_EDIT_VIEW_OFFSET }
}

/** For a list that can't scroll to a row before it has measured it: jumps near it, then asks again. */
export function recoverScrollToIndex(
  list: ListHolder<'scrollToIndex' | 'scrollToOffset'>,
  averageRowLength: number,
  failure: { readonly index: number; readonly averageItemLength: number },
): void {
  const { index, averageItemLength } = failure
  const rowLength = averageItemLength > 0 ? averageItemLength : averageRowLength
  list.current?.scrollToOffset({ offset: Math.max(0, rowLength * index), animated: false })
  setTimeout(
    () => void list.current?.scrollToIndex({ index, animated: true }),
    SCROLL_TO_INDEX_FALLBACK_DELAY_MS,
  )
}

/** The blank end that lets the last rows, too, move up for editing. */
export function resolveFlashListEditScrollSpacerHeight(height: number): number {
  return Math.max(0, height)
}

function onNextFrame(run: () => void): void {
  if (typeof requestAnimationFrame === 'function') requestAnimationFrame(run)
  else run()
}
