/*
 * Joins a typed list query to the paged window that shows it. The typed keyword first passes
 * through `useKeywordInForce`, and only the settled one is put back into the query. That query
 * then serves three ends: its JSON is the key of the window, it names the tables to watch, and
 * each page is read with it. When to read, and what to keep, is left to `useDocumentPageWindow`.
 */
import { useDatabase } from '../../database/DatabaseProvider'
import type { RecordOf } from '../../database/recordClass'
import { DOCUMENT_LIST_PAGE_SIZE, fetchDocumentListPage } from '../../queries/documents/listPage'
import {
  type DocumentListQuery,
  type DocumentListTable,
  documentListDependencyTables,
} from '../../queries/documents/listQuery'
import { type DocumentPageWindowResult, useDocumentPageWindow } from './useDocumentPageWindow'
import { useKeywordInForce } from './useKeywordInForce'

/** The documents that the query asks for; without one there are none, and nothing loads. */
export function useDocumentListPage<Table extends DocumentListTable>({
  query: typedQuery,
  pageSize = DOCUMENT_LIST_PAGE_SIZE,
  keywordDebounceMs,
  refreshDebounceMs,
}: {
  readonly query: DocumentListQuery<Table> | undefined
  readonly pageSize?: number | undefined
  readonly keywordDebounceMs?: number | undefined
  readonly refreshDebounceMs?: number | undefined
}): DocumentPageWindowResult<RecordOf<Table>> {
  const database = useDatabase()
  const keyword = useKeywordInForce(typedQuery?.keyword?.text ?? '', keywordDebounceMs)
  const query = typedQuery && withKeyword(typedQuery, keyword)
  // The key compares by content, so a caller may build an equal query object on each draw without
  // starting a new window.
  return useDocumentPageWindow({
    queryKey: JSON.stringify(query ?? null),
    enabled: query !== undefined && pageSize > 0,
    browseScope: query?.table ?? '',
    keyword,
    dateColumn: query?.dateColumn ?? 'bill_date',
    dependencyTables: query ? documentListDependencyTables(query) : [],
    fetchPage: async (request) =>
      query ? fetchDocumentListPage(database, query, request) : { rows: [], hasMore: false },
    pageSize,
    refreshDebounceMs,
  })
}

function withKeyword<Table extends DocumentListTable>(
  query: DocumentListQuery<Table>,
  text: string,
): DocumentListQuery<Table> {
  // A cleared keyword becomes undefined, which JSON leaves out, so the key has no trace of it.
  return { ...query, keyword: text && query.keyword ? { ...query.keyword, text } : undefined }
}
