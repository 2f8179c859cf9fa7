/*
 * Holds the chosen item of a list in state, derives its key, and drops the choice whenever the
 * layout isn't wide.
 */
import { useCallback, useEffect, useMemo, useState } from 'react'
import { useLayoutWide } from '../density/LayoutProvider'

export interface MasterDetailSelectionOptions<Selection> {
  readonly getKey: (selection: Selection) => string
  readonly initialSelection?: Selection | undefined
}

export interface MasterDetailSelection<Selection> {
  readonly selection: Selection | undefined
  readonly selectionKey: string | undefined
  readonly setSelection: (selection: Selection) => void
  readonly clearSelection: () => void
}

/** What the pane beside a list shows. A narrow window has no pane, so it forgets the selection. */
export function useMasterDetailSelection<Selection>({
  getKey,
  initialSelection,
}: MasterDetailSelectionOptions<Selection>): MasterDetailSelection<Selection> {
  const [selection, select] = useState(initialSelection)
  const { isWideLayout } = useLayoutWide()
  // The arrow keeps React from taking a selection that is itself a function for an updater and
  // calling it.
  const setSelection = useCallback((next: Selection) => select(() => next), [])
  const clearSelection = useCallback(() => select(undefined), [])
  // Runs after the render, so the first one in a narrow window still returns the old selection. A
  // choice made while narrow is cleared the same way.
  useEffect(() => {
    if (!isWideLayout && selection !== undefined) clearSelection()
  }, [isWideLayout, selection, clearSelection])
  const selectionKey = useMemo(
    () => (selection === undefined ? undefined : getKey(selection)),
    [selection, getKey],
  )
  return { selection, selectionKey, setSelection, clearSelection }
}
