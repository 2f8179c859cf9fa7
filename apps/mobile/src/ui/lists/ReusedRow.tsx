import { type ReactNode, useContext, useLayoutEffect, useRef, useState } from 'react'
import { type FocusEvent, View } from 'react-native'
import { keepReadingOrder } from './readingOrder'
import { ListRestContext } from './useValueAtRest'

const LONGEST_BLUR_MS = 100

/**
 * The list hands a row's views on to another row once it is out of sight. A field being typed into
 * would go along and take the next digits for the wrong product. So it is left first, which completes
 * what was typed, and only then does the new row move in.
 */
export function ReusedRow(props: { readonly rowKey: string; readonly children: ReactNode }) {
  const { rowKey, children } = props
  const view = useRef<View>(null)
  const field = useRef<FocusEvent['target']>(null)
  const content = useRef(children)
  const [editedRow, setEditedRow] = useState<string>()
  const isLeaving = editedRow !== undefined && editedRow !== rowKey
  if (!isLeaving) content.current = children

  useLayoutEffect(() => {
    if (!isLeaving) return
    field.current?.blur()
    // A field that is gone by now doesn't tell that it was left.
    const timer = setTimeout(() => setEditedRow(undefined), LONGEST_BLUR_MS)
    return () => clearTimeout(timer)
  }, [isLeaving])

  const rest = useContext(ListRestContext)
  useLayoutEffect(() => rest.whenAtRest(() => keepReadingOrder(view.current)))

  return (
    <View
      ref={view}
      role="listitem"
      onFocus={(event) => {
        field.current = event.target
        setEditedRow(rowKey)
        // The next Tab may come before the list is said to rest.
        keepReadingOrder(view.current)
      }}
      onBlur={() => setEditedRow(undefined)}
    >
      {content.current}
    </View>
  )
}
