import { startTransition, useCallback, useLayoutEffect, useRef } from 'react'
import { ScrollView, type ScrollViewProps } from 'react-native'

/** Half of what the list keeps drawn ahead. */
const WAY_WITHOUT_NEW_ROWS = 350

/**
 * A browser shows no frame while rows are drawn. As they are drawn before they come into sight, it may do so bit by
 * bit, and only a list that is thrown faster waits for them.
 */
function Scroller({ onScroll, ...props }: ScrollViewProps) {
  const offset = useRef(0)
  const drawnOffset = useRef(0)
  // The list draws this anew with its rows, and may be told to scroll on before they stand there.
  const offsetOfRows = offset.current
  useLayoutEffect(() => {
    drawnOffset.current = offsetOfRows
  })
  const report = useCallback<NonNullable<ScrollViewProps['onScroll']>>(
    (event) => {
      const { contentOffset, layoutMeasurement } = event.nativeEvent
      // The last report of a throw comes late: a list that was covered meanwhile would pass for one at its top.
      if (layoutMeasurement.height === 0) return
      const { x, y } = contentOffset
      offset.current = x + y
      const isUrgent = Math.abs(offset.current - drawnOffset.current) > WAY_WITHOUT_NEW_ROWS
      if (isUrgent) onScroll?.(event)
      else startTransition(() => onScroll?.(event))
    },
    [onScroll],
  )
  return <ScrollView {...props} onScroll={report} />
}

export const ROWS_BETWEEN_FRAMES = { renderScrollComponent: Scroller }
