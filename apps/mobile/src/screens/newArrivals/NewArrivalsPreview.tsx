/*
 * Shows a short selection of new arrivals on the home page, with ways into the full feed. The
 * window size decides how many rows fit, how wide a card is and how much height is set aside; the
 * items are then trimmed to that and cut into rows. It draws one of three bodies under the same
 * header: a spinner, a single pressable box for an error or an empty result, or the grid. The list
 * is fetched again through the focus hook.
 */
import { useMemo } from 'react'
import { ActivityIndicator, Pressable, StyleSheet, useWindowDimensions, View } from 'react-native'
import { usePermission } from '../../services/rights/rights'
import { AppText } from '../../ui/AppText'
import { heading } from '../../ui/heading'
import { AppIcon } from '../../ui/icons/AppIcon'
import { navigate } from '../../ui/navigation/navigationRef'
import { useRefreshOnFocus } from '../../ui/services/useRefreshOnFocus'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import { CardRow } from './CardRow'
import { COLUMNS, computeGridLayout, cutIntoRows, GRID_GAP } from './gridLayout'
import { useNewArrivalsPreview } from './useNewArrivalsPreview'

const openFeed = () => navigate('NewArrivalsFeed')

/** The newest styles of other businesses, as many as the home has room for. */
export function NewArrivalsPreview() {
  const { items, isLoading, isError, refetch } = useNewArrivalsPreview()
  const mayPublish = usePermission('new_arrivals.create')
  const { width, height } = useWindowDimensions()
  // Worked out again only when the window changes, for instance on rotation, and not each time the
  // items do.
  const { cardWidth, visibleRows, previewHeight } = useMemo(
    () => computeGridLayout({ width, height }),
    [width, height],
  )
  // Trimmed before cutting, so no more rows come out than fit. With room for 2 rows of 3 columns,
  // 8 items are trimmed to 6; fewer items simply give fewer rows.
  const rows = useMemo(
    () => cutIntoRows(items.slice(0, visibleRows * COLUMNS)),
    [items, visibleRows],
  )
  useRefreshOnFocus(() => void refetch())

  // The spinner's box is as tall as the grid's minimum height, so what follows on the page moves
  // less when the cards arrive.
  if (isLoading) {
    return (
      <View>
        <Header />
        <View style={[styles.waiting, { height: previewHeight }]}>
          <ActivityIndicator size="small" color={Colors.primary.main} aria-label="加载中" />
        </View>
      </View>
    )
  }
  // An error comes before the items, so it shows even if some are held. Both cases share one box
  // but not one action: after an error a tap loads again, otherwise it opens the feed.
  if (isError || rows.length === 0) {
    // The permission changes only the words; a tap leads to the feed either way.
    const invitation = mayPublish ? '发布商品让更多零售客户帮你卖货' : '暂无新款，点击浏览'
    return (
      <View>
        <Header />
        <Pressable
          role="button"
          onPress={() => (isError ? void refetch() : openFeed())}
          style={[styles.empty, { height: previewHeight - 12 }]}
        >
          <AppIcon name="Sparkles" size={32} color={Colors.text.disabled} />
          <AppText role="body" style={styles.link}>
            {isError ? '加载失败，点击重试' : invitation}
          </AppText>
        </Pressable>
      </View>
    )
  }
  // Only this case gives the header its link to the feed. The height is a minimum here, so taller
  // rows can stretch the grid and aren't cut off.
  return (
    <View>
      <Header onMore={openFeed} />
      <View style={[styles.grid, { minHeight: previewHeight }]}>
        {rows.map((row) => (
          <CardRow key={row[0]?.id} items={row} cardWidth={cardWidth} />
        ))}
      </View>
      <Pressable role="button" onPress={openFeed} style={styles.all}>
        <AppText role="body" style={styles.allText}>
          查看更多新款
        </AppText>
        <AppIcon name="ChevronRight" size={16} color={Colors.primary.main} />
      </Pressable>
    </View>
  )
}

/**
 * Without onMore the link is left out altogether, as while loading and in the error or empty box.
 */
function Header({ onMore }: { readonly onMore?: () => void }) {
  return (
    <View style={styles.header}>
      <AppIcon name="Sparkles" size={16} color={Colors.warning.main} />
      <AppText role="title" {...heading(2)} style={styles.title}>
        看新款
      </AppText>
      {onMore && (
        <Pressable role="button" aria-label="更多新款" onPress={onMore} style={styles.more}>
          <AppText role="label" style={styles.link}>
            更多
          </AppText>
          <AppIcon name="ChevronRight" size={14} color={Colors.text.secondary} />
        </Pressable>
      )}
    </View>
  )
}

/**
 * The title takes the free width, which pushes the link to the right edge.
 */
const styles = StyleSheet.create({
  header: { minHeight: 36, flexDirection: 'row', alignItems: 'center', gap: Spacing.xs },
  title: { flex: 1, fontWeight: '600' },
  more: { minHeight: 36, flexDirection: 'row', alignItems: 'center' },
  link: { color: Colors.text.secondary },
  waiting: { alignItems: 'center', justifyContent: 'center' },
  empty: {
    alignItems: 'center',
    justifyContent: 'center',
    gap: Spacing.md,
    borderWidth: 1,
    borderColor: Colors.border.light,
    borderRadius: Radius.item,
    backgroundColor: Colors.background.secondary,
  },
  grid: { gap: GRID_GAP, paddingHorizontal: Spacing.xs },
  all: { minHeight: 44, flexDirection: 'row', alignItems: 'center', justifyContent: 'center' },
  allText: { color: Colors.primary.main },
})
