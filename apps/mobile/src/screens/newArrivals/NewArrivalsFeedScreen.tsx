/*
 * Shows the feed of new arrivals as an endless list of card rows, with one tab for all posts and
 * one for the user's own. Tab and filters together form the query key, so each combination has its
 * own pages. Loaded pages are joined into one list and cut into rows, and reaching the end asks
 * for the next page. Whether the publish button appears depends on the user's permission and the
 * tenant's settings.
 */
import { useInfiniteQuery, useQuery } from '@tanstack/react-query'
import { useMemo, useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { usePermission } from '../../services/rights/rights'
import { EmptyState } from '../../ui/business/EmptyState'
import { SegmentedTabBar } from '../../ui/choices/SegmentedTabBar'
import { PageContainer } from '../../ui/containers/PageContainer'
import { LoadFailedView } from '../../ui/LoadFailedView'
import { LoadingView } from '../../ui/LoadingView'
import { CONTENT_MAX_WIDTH, columnPadding, contentColumn } from '../../ui/layout/contentColumn'
import { AppFlashList } from '../../ui/lists/AppFlashList'
import { navigate } from '../../ui/navigation/navigationRef'
import { useRefreshOnFocus } from '../../ui/services/useRefreshOnFocus'
import { Colors, Spacing } from '../../ui/tokens'
import { CardRow } from './CardRow'
import { FloatingActionButton } from './FloatingActionButton'
import { computeGridLayout, cutIntoRows } from './gridLayout'
import { NewArrivalsFilterBar } from './NewArrivalsFilterBar'
import { postsApi } from './postsApi'
import { type FeedFilters, newArrivalsQueryKeys } from './queryKeys'

const TABS = [
  { key: 'all', label: '全部' },
  { key: 'mine', label: '我的' },
] as const

export function NewArrivalsFeedScreen() {
  const mayPublish = useMayPublish()
  const { width, height } = useWindowDimensions()
  // The width is capped as the content column is, so on a wide window the cards are sized for the
  // column and not the whole screen.
  const { cardWidth } = computeGridLayout({ width: Math.min(width, CONTENT_MAX_WIDTH), height })
  const [tab, setTab] = useState<(typeof TABS)[number]['key']>('all')
  // Kept apart from the tab: the user's own tab ignores these filters, but they are still set on
  // the way back to all posts.
  const [chosen, setChosen] = useState<FeedFilters>({})
  const filters: FeedFilters = tab === 'mine' ? { isMine: true } : chosen
  const feed = useInfiniteQuery({
    queryKey: newArrivalsQueryKeys.feed(filters),
    queryFn: ({ pageParam }) => postsApi.getFeed(filters, pageParam || undefined),
    initialPageParam: '',
    // A null cursor becomes undefined, which React Query takes as the end of the list; hasNextPage
    // is then false.
    getNextPageParam: ({ nextCursor }) => nextCursor ?? undefined,
  })
  useRefreshOnFocus(() => void feed.refetch())
  // Pages are joined before they are cut, so a page that ends in the middle of a row is filled up
  // by the next. With two to a row, two pages of five items make five full rows, where cutting
  // each page alone would make six.
  const rows = useMemo(
    () => cutIntoRows((feed.data?.pages ?? []).flatMap(({ items }) => items)),
    [feed.data],
  )
  // The order of the cases matters. An error takes the screen only when there are no rows, so a
  // failed refetch leaves the list in place. Pending is tested before empty, or the empty message
  // would show during the first load.
  return (
    <PageContainer>
      <View style={styles.head}>
        <SegmentedTabBar
          variant="underline"
          items={TABS}
          activeKey={tab}
          onChange={setTab}
          style={contentColumn}
        />
      </View>
      {tab === 'all' && <NewArrivalsFilterBar filters={chosen} onChange={setChosen} />}
      {feed.isError && rows.length === 0 ? (
        <LoadFailedView needsNetwork onRetry={() => void feed.refetch()} />
      ) : feed.isPending ? (
        <LoadingView />
      ) : rows.length === 0 ? (
        <EmptyState
          icon="Sparkles"
          title={tab === 'mine' ? '还没有发布过新款' : '暂无新款'}
          description={mayPublish ? '发布商品让更多零售客户帮你卖货' : undefined}
        />
      ) : (
        <AppFlashList
          data={rows}
          keyExtractor={(row) => row[0]?.id ?? ''}
          estimatedItemSize={cardWidth + 40}
          contentContainerStyle={{ ...styles.list, ...columnPadding(styles.list, width) }}
          onEndReached={() => {
            // The list can report its end again while a page is still on its way; the check keeps
            // that from starting a second request.
            if (feed.hasNextPage && !feed.isFetchingNextPage) void feed.fetchNextPage()
          }}
          renderItem={({ item }) => (
            <View style={styles.row}>
              <CardRow items={item} cardWidth={cardWidth} />
            </View>
          )}
        />
      )}
      {mayPublish && (
        <FloatingActionButton
          icon="Add"
          label="发布新款"
          onPress={() => navigate('NewArrivalsCreate')}
        />
      )}
    </PageContainer>
  )
}

/**
 * Joins the user's right with the tenant's setting. Until the settings have arrived, or if they
 * can't be loaded, the answer is false and the publish button stays hidden.
 */
function useMayPublish(): boolean {
  const mayCreate = usePermission('new_arrivals.create')
  const { data } = useQuery({
    queryKey: newArrivalsQueryKeys.tenantSettings(),
    queryFn: postsApi.getTenantSettings,
  })
  return mayCreate && data?.canPublish === true
}

/**
 * The space at the bottom lets the last row scroll clear of the floating button: without a bottom
 * inset that button reaches 24 + 56 = 80 up, and 96 leaves 16 to spare.
 */
const styles = StyleSheet.create({
  head: { backgroundColor: Colors.background.primary },
  list: { paddingHorizontal: Spacing.lg, paddingTop: Spacing.sm, paddingBottom: 96 },
  row: { paddingBottom: 6 },
})
