/** Keeps a list's anchor, the row that the user looks at, valid while rows come and go. */

export function clampAnchorIndex(index: number, count: number): number {
  return count <= 0 ? 0 : Math.min(wholeIndex(index), count - 1)
}

/** The row after the removed one takes its place. */
export function resolveIndexAfterSingleRemoval(index: number): number {
  return wholeIndex(index)
}

export function resolveIndexAfterBatchRemoval(
  index: number,
  removedIndexes: readonly number[],
): number {
  const anchor = wholeIndex(index)
  const removedAbove = [...new Set(removedIndexes)].filter(
    (removed) => removed >= 0 && removed < anchor,
  )
  return anchor - removedAbove.length
}

export function resolveLoadedPageCount(count: number, pageSize: number): number {
  return count <= 0 || pageSize <= 0 ? 1 : Math.ceil(count / pageSize)
}

export interface ViewableItem {
  readonly index?: number | null | undefined
  readonly isViewable?: boolean | undefined
}

export function resolveViewportFirstVisibleIndex(
  viewableItems: readonly ViewableItem[],
): number | undefined {
  for (const { index, isViewable } of viewableItems) {
    if (isViewable !== false && typeof index === 'number' && index >= 0) return index
  }
  return undefined
}

function wholeIndex(index: number): number {
  return Number.isFinite(index) && index >= 0 ? Math.floor(index) : 0
}
