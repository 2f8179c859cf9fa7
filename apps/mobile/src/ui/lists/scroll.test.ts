import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { recoverScrollToIndex, resolveEditPlace, scrollToListTop, scrollToRow } from './scroll'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const NEW_LINE = { viewPosition: 0.15, viewOffset: 0 }

function createList(scrollOffset = 0) {
  return {
    scrollToIndex: vi.fn(async () => undefined),
    scrollToOffset: vi.fn(),
    getAbsoluteLastScrollOffset: () => scrollOffset,
  }
}

it('a new line that is drawn late is still reached, at its exact place', () => {
  const holder: { current: ReturnType<typeof createList> | null } = { current: null }
  scrollToRow(holder, 3, NEW_LINE)
  const list = createList()
  holder.current = list
  vi.runAllTimers()
  expect(list.scrollToIndex).toHaveBeenCalledExactlyOnceWith({
    index: 3,
    animated: true,
    ...NEW_LINE,
  })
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
  expect(resolveEditPlace(NEW_LINE)).toEqual({ viewPosition: 0.15, viewOffset: 8 })
})

it('the way back to the top is never longer than the rows can follow', () => {
  const list = createList(640_000)
  scrollToListTop({ current: list })
  expect(list.scrollToOffset.mock.calls).toEqual([
    [{ offset: 2_000, animated: false }],
    [{ offset: 0, animated: true }],
  ])
})

it('a row that is not measured yet is found by the average height', () => {
  const list = createList()
  recoverScrollToIndex({ current: list }, 72, { index: 10, averageItemLength: 0 })
  expect(list.scrollToOffset).toHaveBeenCalledWith({ offset: 720, animated: false })
  vi.advanceTimersByTime(100)
  expect(list.scrollToIndex).toHaveBeenCalledWith({ index: 10, animated: true })
})
