import { useCallback, useLayoutEffect, useRef } from 'react'
import { documentAnchor, resolveDocumentAnchorIndex } from '../../queries/documents/anchors'
import { type DocumentRow, documentRowKey } from '../../screenData/lists/rowKeys'
import type { DocumentPageWindowResult } from '../../screenData/lists/useDocumentPageWindow'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { useIsScreenFocused } from '../../ui/lists/keyboardBump/useIsScreenFocused'
import type { ListHandle } from '../../ui/lists/listHandle'

type Browse = DocumentPageWindowResult<never>['browse']

const SETTLE_MS = 500

/**
 * Remembers which document lies at the top of the screen and brings it back there after the rows were read anew,
 * also when the list was closed meanwhile. A list outside the document centre begins at its top.
 */
export function useKeptPlace(rows: readonly DocumentRow[], browse: Browse) {
  const list = useRef<ListHandle>(null)
  const isFocused = useIsScreenFocused()
  const latest = useLatestRef({ rows, browse, isFocused })
  /** Until its rows are measured, what the list does by itself says nothing about where the user is. */
  const isRestoring = useRef(false)
  const settling = useRef<ReturnType<typeof setTimeout>>(undefined)
  const shown = useRef<{ readonly entry: object | undefined; readonly keys: readonly string[] }>({
    entry: undefined,
    keys: [],
  })

  const capture = useCallback(() => {
    const { rows, browse, isFocused } = latest.current
    const handle = list.current
    // Below another screen browsers hide the list, and it reports to be at its top.
    if (!handle || !browse || !isFocused || isRestoring.current) return
    const first = handle.getFirstVisibleIndex()
    const index = first < 0 ? -1 : rows.findIndex(({ billNo }, at) => at >= first && billNo)
    const row = rows[index]
    const layout = row && handle.getLayout(index)
    if (!layout) return
    const top = layout.y + handle.getFirstItemOffset()
    const offset = top - handle.getAbsoluteLastScrollOffset()
    browse.entry.anchor = { ...documentAnchor(row, browse.dateColumn), offset }
  }, [latest])

  const restore = useCallback(() => {
    const { rows, browse } = latest.current
    const anchor = browse?.entry.anchor
    const handle = list.current
    if (!isRestoring.current || !handle || !browse || !anchor) return
    const index = resolveDocumentAnchorIndex(rows, anchor, browse.dateColumn)
    const row = rows[index]
    const layout = row && handle.getLayout(index)
    if (!layout) return
    const top = layout.y + handle.getFirstItemOffset()
    handle.scrollToOffset({ offset: Math.max(0, top - anchor.offset), animated: false })
    // Its neighbour takes the place of a document that is gone.
    browse.entry.anchor = { ...documentAnchor(row, browse.dateColumn), offset: anchor.offset }
    // A mouse wheel never tells that the user has begun to scroll.
    settling.current ??= setTimeout(() => {
      isRestoring.current = false
      settling.current = undefined
    }, SETTLE_MS)
  }, [latest])

  useLayoutEffect(() => {
    const entry = browse?.entry
    const keys = rows.map(documentRowKey)
    const before = shown.current
    shown.current = { entry, keys }
    if (!entry?.anchor || keys.length === 0) {
      isRestoring.current = false
      return
    }
    const isAppended =
      before.entry === entry &&
      before.keys.length > 0 &&
      before.keys.length < keys.length &&
      before.keys.every((key, index) => key === keys[index])
    if (isAppended) return
    isRestoring.current = true
    const frame = requestAnimationFrame(restore)
    return () => cancelAnimationFrame(frame)
  }, [rows, browse, restore])

  useLayoutEffect(() => {
    if (!isFocused) return
    isRestoring.current = latest.current.browse?.entry.anchor !== undefined
    const frame = requestAnimationFrame(restore)
    return () => cancelAnimationFrame(frame)
  }, [isFocused, latest, restore])

  // The list also goes to its first place by itself, when it has measured some rows.
  const handleScroll = useCallback(
    () => (isRestoring.current ? restore() : capture()),
    [restore, capture],
  )
  const release = useCallback(() => {
    isRestoring.current = false
    capture()
  }, [capture])

  const anchor = browse?.entry.anchor
  const start = useRef<{ readonly key: string; readonly index: number }>(undefined)
  const key = browse?.entry.queryKey ?? 'documents'
  if (start.current?.key !== key) start.current = undefined
  if (!start.current && rows.length > 0) {
    const index = anchor && browse ? resolveDocumentAnchorIndex(rows, anchor, browse.dateColumn) : 0
    start.current = { key, index }
  }
  const listProps = {
    listRef: list,
    initialScrollIndex: start.current?.index ?? 0,
    onScroll: handleScroll,
    onScrollBeginDrag: release,
    onScrollEndDrag: capture,
    onMomentumScrollEnd: capture,
    onLoad: restore,
    onContentSizeChange: restore,
  }
  return { key, listProps }
}
