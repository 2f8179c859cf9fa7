/** A list with the chosen item beside it on wide screens, each a screen of its own on narrow ones. */

/** "stack": the detail is a screen of its own. "pane": it stands beside its list. */
export type DetailPresentation = 'stack' | 'pane'

export const isStackPresentation = (presentation: DetailPresentation) => presentation === 'stack'

/** Where a detail keeps clear of the device's edges. A pane lies inside a page that does so already. */
export function detailPageEdges(
  presentation: DetailPresentation,
  hasFooterActions: boolean,
): readonly ('left' | 'right' | 'bottom')[] {
  if (presentation === 'pane') return []
  return hasFooterActions ? ['left', 'right'] : ['left', 'right', 'bottom']
}

export interface ItemOpening<Item, Selection> {
  readonly isWideLayout: boolean
  readonly item: Item
  /** None for an item that can't be shown beside the list. */
  readonly toSelection: (item: Item) => Selection | undefined | false
  readonly setSelection: (selection: Selection) => void
  readonly navigate: (item: Item) => void
}

export function openMasterDetailItem<Item, Selection>({
  isWideLayout,
  item,
  toSelection,
  setSelection,
  navigate,
}: ItemOpening<Item, Selection>): void {
  const selection = isWideLayout && toSelection(item)
  if (selection === undefined || selection === false) navigate(item)
  else setSelection(selection)
}
