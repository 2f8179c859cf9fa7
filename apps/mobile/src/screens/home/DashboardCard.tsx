/*
 * Draws three key figures of the shop: net sales on top, and below it the quantity sold beside the
 * stock. DashboardCard takes the texts from useHomeFigures and gives each Area a handler, or none
 * where the user can't reach the target. Area derives from that handler whether it acts as a
 * button or as plain text. When the stock couldn't be read, its area offers a retry in place of
 * the way to the products.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { reportMetricLabels } from '../../queries/reports/metricLabels'
import { AppText } from '../../ui/AppText'
import { PlatformPressable } from '../../ui/containers/PlatformPressable'
import { AppIcon } from '../../ui/icons/AppIcon'
import { navigate } from '../../ui/navigation/navigationRef'
import { useIsReachable } from '../../ui/navigation/reachableRoutes'
import type { RouteTarget } from '../../ui/navigation/routes'
import { Colors, Radius, Shadows, Spacing } from '../../ui/tokens'
import { useHomeFigures } from './useHomeFigures'

/** How the shop does today. It reads the figures itself: they change with each sale, and the rest of the home doesn't. */
export function DashboardCard() {
  // Asked once here and used by wayTo for both routes; the retry of the stock doesn't depend on
  // it.
  const isReachable = useIsReachable()
  const { salesAmount, salesQuantity, stockValue, stock } = useHomeFigures()
  // Gives undefined instead of a handler that does nothing, because Area takes a missing handler
  // as the sign that it can't be pressed.
  const wayTo = (...target: RouteTarget) =>
    isReachable(target) ? () => navigate(...target) : undefined
  return (
    <View style={styles.card}>
      <Area
        label={reportMetricLabels.homeNetSalesAmount}
        value={salesAmount}
        onPress={wayTo('UnifiedReport')}
        style={styles.amount}
      >
        <AppText role="display" numberOfLines={1} adjustsFontSizeToFit style={styles.figure}>
          {salesAmount}
        </AppText>
      </Area>
      <View style={styles.row}>
        <Area
          label={reportMetricLabels.homeNetSalesQuantity}
          value={`${salesQuantity}件`}
          onPress={wayTo('UnifiedReport')}
          style={styles.half}
        >
          <AppText role="title" numberOfLines={1} style={styles.figure}>
            {salesQuantity}
            <AppText role="label"> 件</AppText>
          </AppText>
        </Area>
        <View style={styles.divider} />
        <Area
          label={stock.failed ? '当前库存 · 点击重试' : '当前库存'}
          value={stockValue}
          onPress={stock.failed ? stock.retry : wayTo('ProductList')}
          style={styles.half}
        >
          <AppText role="title" numberOfLines={1} style={styles.figure}>
            {stockValue}
          </AppText>
        </Area>
      </View>
    </View>
  )
}

interface AreaProps {
  readonly label: string
  /**
   * Only spoken, after the label; what is drawn comes as children. That is why the quantity is
   * passed twice, here with its unit joined on, as in "12件".
   */
  readonly value: string
  /** Without a handler a figure is there to be read only. */
  readonly onPress: (() => void) | undefined
  /**
   * Sets the area's place and size in the card, since the large figure and the two halves are laid
   * out differently.
   */
  readonly style: object
  readonly children: ReactNode
}

/**
 * Role, disabled state and chevron all hang on onPress, so they can't contradict each other:
 * without it a screen reader meets text, a press does nothing and no arrow is drawn.
 */
function Area({ label, value, onPress, style, children }: AreaProps) {
  return (
    <PlatformPressable
      accessibilityRole={onPress ? 'button' : 'text'}
      accessibilityLabel={`${label} ${value}`}
      disabled={!onPress}
      rippleColor={Colors.interactive.ripple.darkOnLight}
      onPress={onPress}
      style={style}
    >
      <View style={styles.words}>
        {children}
        <AppText role="meta" numberOfLines={1} style={styles.label}>
          {label}
        </AppText>
      </View>
      {onPress && <AppIcon name="ChevronRight" size={16} color={Colors.text.tertiary} />}
    </PlatformPressable>
  )
}

/**
 * Shared by the large area and the halves, so their contents start at the same inset. The const
 * assertion keeps 'row' and 'center' as literal types, which the style types demand.
 */
const AREA = { flexDirection: 'row', alignItems: 'center', paddingHorizontal: Spacing.lg } as const

/**
 * The halves share the width equally through flex: 1. With minWidth: 0 the words can become
 * narrower than their text, so a long figure is cut off and doesn't push the chevron out. Tabular
 * digits are equally wide, which keeps a figure steady while it changes.
 */
const styles = StyleSheet.create({
  card: {
    overflow: 'hidden',
    borderRadius: Radius.card,
    backgroundColor: Colors.background.dashboard,
    ...Shadows.elevated,
  },
  amount: { ...AREA, paddingTop: Spacing.lg, paddingBottom: Spacing.sm },
  row: { flexDirection: 'row', alignItems: 'center', paddingBottom: Spacing.sm },
  half: { ...AREA, flex: 1, minHeight: 52 },
  words: { flex: 1, minWidth: 0, gap: Spacing.xxs },
  figure: { fontWeight: '800', fontVariant: ['tabular-nums'] },
  label: { color: Colors.text.secondary },
  divider: { width: 1, height: 32, backgroundColor: Colors.border.hairlineMuted },
})
