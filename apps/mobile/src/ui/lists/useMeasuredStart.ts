import { useCallback, useMemo, useState } from 'react'

/** More than any screen shows at once, so that nobody takes them for the end of the list. */
const FIRST_ROWS = 100

/**
 * Until the recycled list has measured a row it takes them all for 200 points high, and it corrects
 * the places of thousands only bit by bit: who scrolled far saw nothing. So it starts with a few.
 * It fails if the row that it is to begin at isn't among them.
 */
export function useMeasuredStart<Item>(rows: readonly Item[], firstRow?: number | null) {
  const [isMeasured, setMeasured] = useState(false)
  const start = firstRow && Math.max(0, Math.min(firstRow, rows.length - 1))
  const data = useMemo(
    () => (isMeasured ? rows : rows.slice(0, (start ?? 0) + FIRST_ROWS)),
    [isMeasured, rows, start],
  )
  const hasRows = rows.length > 0
  const onCommitLayoutEffect = useCallback(() => {
    if (hasRows) setMeasured(true)
  }, [hasRows])
  return { data, initialScrollIndex: start, onCommitLayoutEffect }
}
