/*
 * Turns filters and search text into a timeline query and lets a page window load its rows. The
 * query is built anew on each render, but its JSON is the window's key, so equal filters still
 * mean the same list.
 */
import { useDatabase } from '../../database/DatabaseProvider'
import { DOCUMENT_LIST_PAGE_SIZE } from '../../queries/documents/listPage'
import { useDocumentPageWindow } from '../../screenData/lists/useDocumentPageWindow'
import { useKeywordInForce } from '../../screenData/lists/useKeywordInForce'
import { type DocumentTimelineRow, fetchDocumentTimelinePage } from './timelinePage'
import {
  buildDocumentTimelineQuery,
  type DocumentTimelineInput,
  documentTimelineDependencyTables,
} from './timelineQuery'

/** The part of the timeline that is loaded. */
export function useDocumentTimelinePage(input: DocumentTimelineInput) {
  const database = useDatabase()
  // Spaces at the ends are dropped first: 'ab ' and 'ab' are one keyword.
  const keyword = useKeywordInForce(input.searchQuery?.trim() ?? '')
  const query = buildDocumentTimelineQuery({ ...input, searchQuery: keyword })
  return useDocumentPageWindow<DocumentTimelineRow>({
    queryKey: JSON.stringify(query ?? null),
    enabled: query !== undefined,
    browseScope: 'all',
    keyword,
    dateColumn: 'business_date',
    dependencyTables: query ? documentTimelineDependencyTables(query) : [],
    // Without a query the window is disabled as well; the empty page covers that case for the
    // type.
    fetchPage: async (request) =>
      query ? fetchDocumentTimelinePage(database, query, request) : { rows: [], hasMore: false },
    pageSize: DOCUMENT_LIST_PAGE_SIZE,
  })
}
