/*
 * Scrolls a list to a requested product and highlights its row for a moment, holding the request
 * until the rows contain that product.
 */
import { useCallback, useEffect, useRef, useState } from 'react'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import type { SelectableRow } from './pinnedRows'

const HIGHLIGHT_MS = 1_600

/** Marks one row for a moment. */
export function useLocateHighlight(durationMs: number) {
  const [productBusinessId, setProduct] = useState<string>()
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const clear = useCallback(() => {
    clearTimeout(timer.current)
    setProduct(undefined)
  }, [])
  const flash = useCallback(
    (id: string) => {
      // Otherwise the timer of an earlier flash would take the mark off the new row too soon.
      clearTimeout(timer.current)
      setProduct(id)
      timer.current = setTimeout(() => setProduct(undefined), durationMs)
    },
    [durationMs],
  )
  useEffect(() => () => clearTimeout(timer.current), [])
  return { productBusinessId, flash, clear }
}

/** Brings a product into view, as soon as the list has it. */
export function useLocate(products: readonly SelectableRow[], scrollTo: (index: number) => void) {
  const [wantedId, locate] = useState<string>()
  const { productBusinessId: highlightedId, flash } = useLocateHighlight(HIGHLIGHT_MS)
  const latest = useLatestRef(scrollTo)
  useEffect(() => {
    if (!wantedId) return
    const index = products.findIndex(({ productBusinessId }) => productBusinessId === wantedId)
    // The request stays open, and the effect looks again when products change.
    if (index < 0) return
    latest.current(index)
    flash(wantedId)
    // Once served, the request is dropped, so that later changes to the rows don't scroll the list
    // back again.
    locate(undefined)
  }, [wantedId, products, latest, flash])
  return { locate, highlightedId }
}
