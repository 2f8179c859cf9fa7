/*
 * Checks which requests the scroll functions send to a list, and when, against a simulated list of
 * plain numbers. Timers are simulated too, as scrollToRow asks a second time after a delay and
 * recoverScrollToIndex waits before it asks by index.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import {
  recoverScrollToIndex,
  resolveEditPlace,
  revealRow,
  scrollToListTop,
  scrollToRow,
} from './scroll'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const NEW_LINE = { viewPosition: 0.15, viewOffset: 0 }

/**
 * Rows are 100 high in a list of 700. By default only rows 90 to 99 count as in sight, so lower
 * ones are asked for by index and not by offset.
 */
function createList(scrollOffset = 0, visible = { startIndex: 90, endIndex: 99 }) {
  return {
    computeVisibleIndices: () => visible,
    scrollToIndex: vi.fn(async (_: { readonly viewOffset?: number }) => undefined),
    scrollToOffset: vi.fn(),
    getAbsoluteLastScrollOffset: () => scrollOffset,
    getLayout: (index: number) => ({ x: 0, y: index * 100, width: 300, height: 100 }),
    getWindowSize: () => ({ width: 300, height: 700 }),
    getFirstItemOffset: () => 0,
  }
}

it('a new line that is drawn late is still reached, at its exact place', () => {
  const holder: { current: ReturnType<typeof createList> | null } = { current: null }
  scrollToRow(holder, 3, NEW_LINE)
  const list = createList()
  holder.current = list
  // The first attempt found no list but still used up the extra point, so the repeat asks for the
  // exact place.
  vi.runAllTimers()
  expect(list.scrollToIndex).toHaveBeenCalledExactlyOnceWith({
    index: 3,
    animated: true,
    ...NEW_LINE,
  })
})

it('only a row that is not wholly in sight is brought there', () => {
  // From 1,950 to 2,650 points: the rows 20 to 25 are whole.
  const isBrought = (index: number) => {
    const list = createList(1950)
    revealRow({ current: list }, index)
    vi.runAllTimers()
    // These rows lie outside the visible range given above, so any scroll to them shows up as
    // scrollToIndex.
    return list.scrollToIndex.mock.calls.length > 0
  }
  // Row 19 begins 50 above the edge, row 25 ends at 650 of 700, and row 26 would end at 750.
  expect([19, 20, 25, 26].map(isBrought)).toEqual([true, false, false, true])
})

it('a row at the start of the list is reached in full, although it can never come to the middle', () => {
  const list = createList()
  scrollToRow({ current: list }, 1, { viewPosition: 0.5, viewOffset: 0 })
  vi.runAllTimers()
  // 200 points are missing above it; the two requests differ, or a browser stops halfway.
  const offsets = list.scrollToIndex.mock.calls.map(([request]) => request?.viewOffset)
  // The middle would put 300 above a row that has only 100 before it. The first request adds the
  // extra point to the missing 200, the repeat doesn't.
  expect(offsets).toEqual([201, 200])
})

it('a row that is higher than the list begins at its top', () => {
  const list = createList(0, { startIndex: 0, endIndex: 2 })
  list.getLayout = (index) => ({ x: 0, y: index * 900, width: 300, height: 900 })
  scrollToRow({ current: list }, 2, NEW_LINE)
  vi.runAllTimers()
  // At a share of 0.15 the negative spare height of 200 would lead to 1830 and cut off the row's
  // first 30 points.
  expect(list.scrollToOffset).toHaveBeenCalledExactlyOnceWith({ offset: 1800, animated: true })
})

it('a row in sight is asked for once, so that the user can scroll on, and again when it has grown', () => {
  const rows = [100, 100, 100]
  const list = {
    ...createList(0, { startIndex: 0, endIndex: 2 }),
    getLayout: (index: number) => ({ x: 0, y: 100 * index, width: 300, height: rows[index] ?? 0 }),
  }
  const place = { viewPosition: 0.1, viewOffset: 0 }
  scrollToRow({ current: list }, 2, place)
  vi.runAllTimers()
  // A tenth of the spare 600 stays above the row: 200 - 60 = 140. The repeat comes to the same
  // offset and is dropped.
  expect(list.scrollToOffset.mock.calls).toEqual([[{ offset: 140, animated: true }]])
  scrollToRow({ current: list }, 2, place)
  // Still before the repeat, which therefore sees the grown row: a tenth of 400 is 40, and 200 -
  // 40 = 160.
  vi.advanceTimersByTime(20)
  rows[2] = 300
  vi.runAllTimers()
  expect(list.scrollToOffset.mock.calls.at(-1)).toEqual([{ offset: 160, animated: true }])
})

it('no row, no scroll', () => {
  const list = createList()
  scrollToRow({ current: list }, -1, NEW_LINE)
  vi.runAllTimers()
  expect(list.scrollToIndex).not.toHaveBeenCalled()
})

it('lines opened for editing rest where the screen puts its new ones, if it chose a place', () => {
  const chosen = { viewPosition: 0.3, viewOffset: 0 }
  expect(resolveEditPlace(chosen)).toEqual(chosen)
  // NEW_LINE equals the defaults, which count as no choice, so the place for editing applies.
  expect(resolveEditPlace(NEW_LINE)).toEqual({ viewPosition: 0.15, viewOffset: 8 })
})

it('the way back to the top is never longer than the rows can follow', () => {
  const list = createList(640_000)
  scrollToListTop({ current: list })
  // No timer has to run here: without requestAnimationFrame the work is done at once. The jump
  // must come first, or the glide would cover the whole way.
  expect(list.scrollToOffset.mock.calls).toEqual([
    [{ offset: 2_000, animated: false }],
    [{ offset: 0, animated: true }],
  ])
})

it('a row that is not measured yet is found by the average height', () => {
  const list = createList()
  recoverScrollToIndex({ current: list }, 72, { index: 10, averageItemLength: 0 })
  // An average of 0 says nothing has been measured, so the caller's 72 is used: 72 * 10 = 720.
  expect(list.scrollToOffset).toHaveBeenCalledWith({ offset: 720, animated: false })
  vi.advanceTimersByTime(100)
  expect(list.scrollToIndex).toHaveBeenCalledWith({ index: 10, animated: true })
})
