/**
 * The part of a long list that is loaded: its first page and those that the user has scrolled to. It follows
 * the tables that it depends on. Each query has a window of its own, so that no list shows another's rows.
 */

import { debounceTime, type Observable, tap } from 'rxjs'
import { createStore } from 'zustand/vanilla'
import { normalizeError } from '../../database/normalizeError'
import { createLogger } from '../../log/logger'
import type { DocumentAnchor } from '../../queries/documents/anchors'
import type { DocumentListPageRequest } from '../../queries/documents/listPage'
import { createLatestTask } from '../../services/tasks/latestTask'
import { type DocumentRow, mergeUniqueRows } from './rowKeys'

export const DOCUMENT_LIST_REFRESH_DEBOUNCE_MS = 150

export interface DocumentPage<Row> {
  readonly rows: readonly Row[]
  readonly hasMore: boolean
}

export type FetchDocumentPage<Row> = (
  request: DocumentListPageRequest,
) => Promise<DocumentPage<Row>>

export interface DocumentListAnchor extends DocumentAnchor {
  /** From the top of the screen down to the row, in pixels. */
  readonly offset: number
}

/** How far a list was loaded and where the user was in it, for when it is opened again. */
export interface DocumentListBrowseEntry {
  readonly queryKey: string
  loadedCount?: number | undefined
  anchor?: DocumentListAnchor | undefined
}

export interface PageWindowState<Row> extends DocumentPage<Row> {
  readonly loading: boolean
  readonly isLoadingMore: boolean
  readonly failure?: { readonly of: Load; readonly error: Error } | undefined
}

export interface PageWindowOptions<Row> {
  /** Names the list in the log. */
  readonly scope: string
  readonly pageSize: number
  readonly fetchPage: FetchDocumentPage<Row>
  /** Tells every change of the tables behind the list, and nothing at its start. */
  readonly changes: Observable<void>
  readonly refreshDebounceMs?: number | undefined
  readonly entry?: DocumentListBrowseEntry | undefined
}

/** The window as a whole, or another page of it. */
type Load = 'window' | 'more'

const FAILED: Readonly<Record<Load, string>> = {
  window: 'document list page fetch failed',
  more: 'document list loadMore failed',
}

const log = createLogger('DocumentPageWindow')

export function createDocumentPageWindow<Row extends DocumentRow>({
  scope,
  pageSize,
  fetchPage,
  changes,
  refreshDebounceMs = DOCUMENT_LIST_REFRESH_DEBOUNCE_MS,
  entry,
}: PageWindowOptions<Row>) {
  const state = createStore<PageWindowState<Row>>(() => ({
    rows: [],
    hasMore: false,
    loading: true,
    isLoadingMore: false,
  }))
  const { task } = createLatestTask()
  let isOpen = false
  /** While the window is read, or is about to be, there is no further page. */
  let isBusy = false
  let loadedCount = entry?.loadedCount ?? 0

  /** Changes nothing once it has been overtaken. */
  const load = async (kind: Load, turn: number, request: DocumentListPageRequest) => {
    isBusy = true
    const isOvertaken = () => !task.isCurrent(turn)
    const settled = { loading: false, isLoadingMore: false }
    try {
      const page = await fetchPage(request)
      if (isOvertaken()) return
      const { rows: loaded } = state.getState()
      const rows = kind === 'more' ? mergeUniqueRows(loaded, page.rows) : page.rows
      loadedCount = rows.length
      if (entry) entry.loadedCount = loadedCount
      isBusy = false
      state.setState({ ...settled, rows, hasMore: page.hasMore, failure: undefined })
    } catch (thrown) {
      if (isOvertaken()) return
      const error = normalizeError(thrown)
      log.error(FAILED[kind], { scope, error })
      isBusy = false
      state.setState({ ...settled, failure: { of: kind, error } })
    }
  }

  const loadWindow = () => {
    state.setState({ isLoadingMore: false })
    const limit = Math.max(pageSize, loadedCount)
    void load('window', task.begin(), { offset: 0, limit, anchor: entry?.anchor })
  }

  const refresh = () => {
    if (!isOpen) return
    state.setState({ loading: true, failure: undefined })
    loadWindow()
  }

  const loadMore = () => {
    if (!isOpen || isBusy || !state.getState().hasMore) return
    state.setState({ isLoadingMore: true })
    void load('more', task.capture(), { offset: loadedCount, limit: pageSize })
  }

  return {
    state,
    refresh,
    loadMore,
    retry: () => (state.getState().failure?.of === 'more' ? loadMore() : refresh()),
    /** The answer closes it. */
    open: () => {
      isOpen = true
      refresh()
      const following = changes
        .pipe(
          tap(() => {
            task.cancel()
            isBusy = true
          }),
          debounceTime(refreshDebounceMs),
        )
        .subscribe(loadWindow)
      return () => {
        isOpen = false
        following.unsubscribe()
        task.cancel()
      }
    },
  }
}
