/*
 * Binds a page window, which lives outside React, to a component. The window is made anew when the
 * query or its settings change, opened by an effect, and its store is read on each draw. Inside a
 * `DocumentListBrowseContext` it is also given the entry that the session keeps for this query, so
 * a list can pick up where it was.
 */
import { use, useEffect, useMemo } from 'react'
import { useStore } from 'zustand'
import { useDatabase } from '../../database/DatabaseProvider'
import { observeTableChanges } from '../../database/objectLayer/liveQueries'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { DocumentListBrowseContext } from './browseContext'
import {
  createDocumentPageWindow,
  type DocumentListBrowseEntry,
  type FetchDocumentPage,
} from './pageWindow'
import type { DocumentRow } from './rowKeys'

export interface DocumentPageWindowInputs<Row> {
  /** Tells the query from any other. */
  readonly queryKey: string
  /**
   * While false a window is still made but not opened, and `loading` is reported as false.
   */
  readonly enabled: boolean
  readonly browseScope: string
  readonly keyword: string
  readonly dateColumn: string
  /**
   * Read when a window is made. A change of these alone makes no new window, so `queryKey` has to
   * change along with them.
   */
  readonly dependencyTables: readonly string[]
  readonly fetchPage: FetchDocumentPage<Row>
  readonly pageSize: number
  readonly refreshDebounceMs?: number | undefined
}

export interface DocumentPageWindowResult<Row> {
  readonly data: readonly Row[]
  /**
   * Undefined while the list is disabled or when no browse session surrounds it.
   */
  readonly browse:
    | { readonly entry: DocumentListBrowseEntry; readonly dateColumn: string }
    | undefined
  readonly loading: boolean
  readonly error: Error | undefined
  readonly hasMore: boolean
  readonly isLoadingMore: boolean
  readonly loadMore: () => void
  readonly refresh: () => void
  readonly retry: () => void
}

export function useDocumentPageWindow<Row extends DocumentRow>({
  queryKey,
  enabled,
  browseScope: scope,
  keyword,
  dateColumn,
  dependencyTables,
  fetchPage,
  pageSize,
  refreshDebounceMs,
}: DocumentPageWindowInputs<Row>): DocumentPageWindowResult<Row> {
  const database = useDatabase()
  const session = use(DocumentListBrowseContext)
  const browse = useMemo(
    () =>
      enabled && session
        ? { entry: session.entry(scope, queryKey, keyword), dateColumn }
        : undefined,
    [enabled, session, scope, queryKey, keyword, dateColumn],
  )
  // Callers may pass a new function and a new array on each draw. As dependencies of the memo
  // below they would throw the window away each time, and its loaded rows with it.
  const latest = useLatestRef({ fetchPage, dependencyTables })
  // biome-ignore lint/correctness/useExhaustiveDependencies: another query has another window
  const pageWindow = useMemo(
    () =>
      createDocumentPageWindow<Row>({
        scope,
        pageSize,
        // Looks into the ref at each call instead of once, so a window that lives long still reads
        // with the current function.
        fetchPage: (request) => latest.current.fetchPage(request),
        changes: observeTableChanges(database, latest.current.dependencyTables),
        refreshDebounceMs,
        entry: browse?.entry,
      }),
    [database, enabled, scope, queryKey, pageSize, refreshDebounceMs, browse],
  )
  // What `open` returns serves as the cleanup, so a window that is replaced or unmounted is let go
  // before the next one opens.
  useEffect(() => (enabled ? pageWindow.open() : undefined), [enabled, pageWindow])
  const { rows, hasMore, isLoadingMore, loading, failure } = useStore(pageWindow.state)
  const { loadMore, refresh, retry } = pageWindow
  return {
    data: rows,
    browse,
    loading: enabled && loading,
    error: failure?.error,
    hasMore,
    isLoadingMore,
    loadMore,
    refresh,
    retry,
  }
}
