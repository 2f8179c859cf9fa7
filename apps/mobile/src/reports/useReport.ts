/** Reads of the local database, kept in the screens' cache under the roots by which a report is refreshed. */

import type { Database } from '@nozbe/watermelondb'
import { useInfiniteQuery, useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { useDatabase } from '../database/DatabaseProvider'
import type { ReportPage, ReportPlace } from '../queries/reports/salesOrders'
import { useAppSession } from '../services/session/useAppSession'
import { useIsPullUnfinished } from '../services/sync/requests/syncStore'
import type { DateRange } from '../ui/calendar/datePresets'

/**
 * The whole scope goes into the query key, so another tenant, shop or date has its own cached
 * answer.
 */
export interface ReportScope extends DateRange {
  readonly tenantId: string
  readonly shopId: string
}

export interface ReportAnswer<Data> {
  /** Undefined until it is read: a figure that isn't known is not 0. */
  readonly data: Data | undefined
  readonly isLoading: boolean
  readonly error: Error | null
  readonly retry: () => void
}

/**
 * root, what and scope identify an answer in the cache, but read does not. Two questions that read
 * differently must therefore differ in one of the three, or they would share one answer.
 */
interface Question<Scope, Data> {
  readonly root: string
  /** What is asked of the scope. */
  readonly what: string
  readonly scope: Scope
  /**
   * Undefined counts as true. With false nothing is read by itself, though retry still reads.
   */
  readonly enabled?: boolean | undefined
  readonly read: (database: Database, scope: Scope) => Promise<Data>
}

export function useReportScope({ startDate, endDate }: DateRange): ReportScope {
  const { tenantId, shopId } = useAppSession()
  // Keeps the same object while the four values are the same, even if the caller builds a new
  // range on each render.
  return useMemo(
    () => ({ tenantId, shopId, startDate, endDate }),
    [tenantId, shopId, startDate, endDate],
  )
}

export function useReport<Scope extends ReportScope, Data>(
  question: Question<Scope, Data>,
): ReportAnswer<Data> {
  const { enabled = true, scope, read } = question
  const database = useDatabase()
  const queryKey = useReportKey(question)
  const queryFn = () => read(database, scope)
  const { data, isLoading, error, refetch } = useQuery({ queryKey, queryFn, enabled })
  // After a failed refresh the query still holds the earlier data. It is withheld, so old figures
  // never stand beside an error.
  return { data: error ? undefined : data, isLoading, error, retry: () => void refetch() }
}

export interface PagedReportAnswer<Row> extends ReportAnswer<readonly Row[]> {
  readonly readMore: () => void
}

/**
 * Both the limit of a read and the sign that more may follow, so the two can't drift apart.
 */
const PAGE_ROWS = 50
/**
 * A page's parameter is a list of no place or one. From the empty one, after comes out undefined,
 * and the first page starts at the top.
 */
const TOP: readonly ReportPlace[] = []

/** Rows of which there may be thousands: more of them are read as the list is scrolled. */
export function usePagedReport<Scope extends ReportScope, Row>(
  question: Omit<Question<Scope, readonly Row[]>, 'read'> & {
    readonly read: (
      database: Database,
      scope: Scope,
      part: Pick<ReportPage, 'after' | 'limit'>,
    ) => Promise<readonly Row[]>
    readonly placeOf: (row: Row) => ReportPlace
  },
): PagedReportAnswer<Row> {
  const { enabled = true, scope, read, placeOf } = question
  const database = useDatabase()
  const queryKey = useReportKey(question)
  const { data, isLoading, error, refetch, fetchNextPage, hasNextPage, isFetching } =
    useInfiniteQuery({
      queryKey,
      enabled,
      initialPageParam: TOP,
      queryFn: ({ pageParam: [after] }) => read(database, scope, { after, limit: PAGE_ROWS }),
      getNextPageParam: (page) => {
        const last = page.at(-1)
        // A full page means there may be more. 120 rows come as 50, 50 and 20, and the short page
        // ends it. With exactly 100, a third read returns nothing, last is undefined, and that
        // ends it.
        return last && page.length === PAGE_ROWS ? [placeOf(last)] : undefined
      },
    })
  const rows = useMemo(() => data?.pages.flat(), [data])
  return {
    data: error ? undefined : rows,
    isLoading,
    error,
    retry: () => void refetch(),
    readMore: () => {
      // A list may ask again and again while it is scrolled; a call during a running read, a
      // refresh included, is ignored.
      if (hasNextPage && !isFetching) void fetchNextPage()
    },
  }
}

/** Asked anew once all documents have arrived on the device. */
function useReportKey({
  root,
  what,
  scope,
}: {
  readonly root: string
  readonly what: string
  readonly scope: object
}) {
  const isPullUnfinished = useIsPullUnfinished()
  // The root comes first, so that refreshing by it reaches each key below. When the flag turns,
  // the key is a new one, and what was read during the download isn't taken for the full answer.
  return [root, what, scope, isPullUnfinished] as const
}
