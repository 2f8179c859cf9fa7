/*
 * Loads partners in pages and keeps rows, balances and totals together in one state. A change of
 * query, database or token starts a refresh, which reads the sort mode, then the first page and
 * the totals side by side. Loading more goes on from the offset and sort mode that the last answer
 * left in a ref. Both check their load against the latest task after waiting, so that an overtaken
 * answer changes nothing.
 */
import type { SearchInputSource } from '@corvane/shared/recognition'
import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { useDatabase } from '../../database/DatabaseProvider'
import { normalizeError } from '../../database/normalizeError'
import type { RecordOf } from '../../database/recordClass'
import { createLogger } from '../../log/logger'
import { useLatestTask } from '../../services/tasks/useLatestTask'
import type { ListedBalances } from './order'
import {
  EMPTY_PARTNER_LIST_KPI,
  fetchPartnerListKpi,
  mergeUniquePartnerRows,
  type PartnerListKpi,
  resolvePartnerKeyword,
  resolvePartnerListSortMode,
  searchPartnerPage,
} from './page'
import { normalizeTags, type PartnerEntity, type PartnerListSortMode } from './sql'

/**
 * Used where the caller sets no limit.
 */
export const PARTNER_LIST_PAGE_SIZE = 50

export interface PartnerListOptions {
  /** Without it nothing loads. */
  readonly tenantId: string
  readonly shopId?: string | undefined
  readonly searchQuery?: string | undefined
  readonly inputSource?: SearchInputSource | undefined
  readonly selectedTags?: readonly string[] | undefined
  readonly pinDefaultCustomer?: boolean | undefined
  readonly limit?: number | undefined
  readonly enabled?: boolean | undefined
  /** Each change reads the list anew. */
  readonly refreshToken?: unknown
}

/**
 * What one answer changes at once, so that rows, balances and totals on screen belong together.
 */
interface Shown<Row> {
  readonly data: readonly Row[]
  readonly balances: ListedBalances
  readonly hasMore: boolean
  readonly loading: boolean
  readonly isLoadingMore: boolean
  readonly error: Error | undefined
  readonly kpi: PartnerListKpi
}

export interface PartnerList<Row> extends Shown<Row> {
  readonly balancesReady: boolean
  readonly loadMore: () => void
  readonly refresh: () => void
}

/**
 * The state before the first answer, and again when the list is switched off.
 */
const NOTHING: Shown<never> = {
  data: [],
  balances: new Map(),
  hasMore: false,
  loading: false,
  isLoadingMore: false,
  error: undefined,
  kpi: EMPTY_PARTNER_LIST_KPI,
}

const logger = createLogger('usePartnerList')

/** Customers or suppliers, page by page. The answer of an older query never overwrites a newer one. */
export function usePartnerList<Entity extends PartnerEntity>(
  entity: Entity,
  {
    tenantId,
    shopId = '',
    searchQuery = '',
    inputSource = 'keyboard',
    selectedTags = [],
    pinDefaultCustomer = false,
    limit = PARTNER_LIST_PAGE_SIZE,
    enabled = true,
    refreshToken,
  }: PartnerListOptions,
): PartnerList<RecordOf<Entity>> {
  type Row = RecordOf<Entity>
  const database = useDatabase()
  const task = useLatestTask()
  const isEnabled = enabled && tenantId !== ''
  // An enabled list is loading from its first render on, before the effect has run; otherwise it
  // would look empty for a moment.
  const [shown, setShown] = useState<Shown<Row>>({ ...NOTHING, loading: isEnabled })
  // A ref, because a second call of `loadMore` before the next render must already see
  // `isLoading`; state would still show it the old value.
  const next = useRef<NextPage>({ offset: 0, sortMode: 'dbDefault', isLoading: false })
  const keyword = searchQuery.trim()
  // Callers may pass a new array on each render, and the default is a new one, too. As one text,
  // equal tags compare as equal and the query below stays the same object; otherwise each render
  // would read the list again.
  const tagList = normalizeTags(selectedTags).join('\0')
  const query = useMemo(() => {
    const tags = tagList.split('\0')
    return { entity, tenantId, shopId, keyword, tags, inputSource, pinDefaultCustomer, limit }
  }, [entity, tenantId, shopId, keyword, tagList, inputSource, pinDefaultCustomer, limit])

  // Starts over from the first page. Rows already shown stay until the new ones arrive.
  const refresh = useCallback(async () => {
    if (!isEnabled) return
    // From here on, loads begun earlier are no longer current.
    const load = task.begin()
    const show = (change: Partial<Shown<Row>>) => {
      if (task.isCurrent(load)) setShown((before) => ({ ...before, ...change }))
    }
    // Also releases a `loadMore` still under way: its answer is outdated now, and it would return
    // without resetting the flag itself.
    next.current = { ...next.current, offset: 0, isLoading: false }
    show({ loading: true, isLoadingMore: false, error: undefined })
    try {
      // Must be known before the page is read, as it decides the order of the rows.
      const { sortMode } = await resolvePartnerListSortMode(database, query.tenantId)
      if (!task.isCurrent(load)) return
      const condition = await resolvePartnerKeyword(database, query)
      // Both get the same condition, so the totals match the rows.
      const [{ rows, balances, hasMore, nextOffset }, kpi] = await Promise.all([
        searchPartnerPage(database, { ...query, offset: 0, sortMode }, condition),
        fetchPartnerListKpi(database, query, condition),
      ])
      if (!task.isCurrent(load)) return
      // Later pages keep this sort mode: an offset only makes sense in the order it was counted
      // in.
      next.current = { offset: nextOffset, sortMode, isLoading: false }
      show({ data: rows, balances, hasMore, kpi, loading: false })
    } catch (error) {
      // The failure of an overtaken load is neither logged nor shown.
      if (!task.isCurrent(load)) return
      logger.error('usePartnerList refresh failed', { error, entity })
      show({ ...FAILED, error: normalizeError(error) })
    }
  }, [database, task, isEnabled, query, entity])

  const { hasMore } = shown
  const loadMore = useCallback(async () => {
    // Lists call this repeatedly near their end; one page at a time is enough.
    if (!isEnabled || !hasMore || next.current.isLoading) return
    // Joins the load in force instead of beginning one, so a refresh in the meantime makes this
    // page outdated.
    const load = task.capture()
    const { offset, sortMode } = next.current
    next.current = { offset, sortMode, isLoading: true }
    setShown((before) => ({ ...before, isLoadingMore: true }))
    try {
      const condition = await resolvePartnerKeyword(database, query)
      const page = await searchPartnerPage(database, { ...query, offset, sortMode }, condition)
      if (!task.isCurrent(load)) return
      next.current = { offset: page.nextOffset, sortMode, isLoading: false }
      // Rows may have moved between two reads, so one already listed can come again and is merged.
      // For the same id the newer balance wins.
      setShown((before) => ({
        ...before,
        data: mergeUniquePartnerRows(before.data, page.rows),
        balances: new Map([...before.balances, ...page.balances]),
        hasMore: page.hasMore,
        isLoadingMore: false,
      }))
    } catch (error) {
      if (!task.isCurrent(load)) return
      logger.error('usePartnerList loadMore failed', { error, entity })
      // The offset stays where it was, so the next call tries the same page again. The rows
      // already shown remain, and `error` isn't set.
      next.current = { offset, sortMode, isLoading: false }
      setShown((before) => ({ ...before, isLoadingMore: false }))
    }
  }, [database, task, isEnabled, query, entity, hasMore])

  // biome-ignore lint/correctness/useExhaustiveDependencies: the token says nothing but that it is another one
  useEffect(() => {
    // Switched off, the list is emptied rather than left with its last rows.
    if (isEnabled) void refresh()
    else setShown(NOTHING)
    // Runs before the next refresh and on unmounting, so that late answers find their load
    // cancelled.
    return task.cancel
  }, [task, isEnabled, refresh, refreshToken])

  // Readiness is that of the last totals read, not of this moment.
  return { ...shown, balancesReady: shown.kpi.balancesReady, loadMore, refresh }
}

/**
 * Where `loadMore` goes on, and whether it is already at it.
 */
interface NextPage {
  readonly offset: number
  readonly sortMode: PartnerListSortMode
  readonly isLoading: boolean
}

/**
 * Without `kpi`: after a failed refresh the rows go, but the last totals stay.
 */
const FAILED = { data: [], balances: NOTHING.balances, hasMore: false, loading: false } as const
