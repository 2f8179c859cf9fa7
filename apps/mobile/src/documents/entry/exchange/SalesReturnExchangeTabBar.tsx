/*
 * Draws two segments next to each other, one for the goods coming back and one for those going
 * out, each with its piece count and an add button. It keeps no state: the parent passes the
 * active pane and the quantities, and presses go back through the callbacks. PANES holds what
 * differs in looks, so both halves share the one Segment component.
 */
import { formatScreenQty } from '@corvane/shared/catalog'
import { Pressable, StyleSheet, View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { useChromeSize } from '../../../ui/density/useDensityTokens'
import { AppIcon } from '../../../ui/icons/AppIcon'
import { Colors, Radius, Spacing } from '../../../ui/tokens'
import type { ExchangePane } from './state'

export interface SalesReturnExchangeTabBarProps {
  readonly activeTab: ExchangePane
  readonly returnQuantity: number
  readonly outQuantity: number
  readonly onSwitchTab: (pane: ExchangePane) => void
  readonly onAddReturn: () => void
  readonly onAddOut: () => void
}

/** What comes back and what goes out, side by side. */
export function SalesReturnExchangeTabBar({
  activeTab,
  returnQuantity,
  outQuantity,
  onSwitchTab,
  onAddReturn,
  onAddOut,
}: SalesReturnExchangeTabBarProps) {
  // Closes over activeTab and onSwitchTab, so the two calls below differ only in pane, quantity
  // and add action. It is called as a plain function; used as a component, it would be a new type
  // on every render and remount its segment.
  const segment = (pane: ExchangePane, quantity: number, onAdd: () => void) => (
    <Segment
      {...PANES[pane]}
      quantity={quantity}
      isActive={activeTab === pane}
      onPress={() => onSwitchTab(pane)}
      onAdd={onAdd}
    />
  )
  return (
    <View role="tablist" style={styles.bar}>
      {segment('return', returnQuantity, onAddReturn)}
      {segment('out', outQuantity, onAddOut)}
    </View>
  )
}

interface PaneLook {
  readonly title: string
  readonly icon: string
  /**
   * Has to be a six-digit hex colour, because Segment appends two more digits as alpha for the
   * border: 52 in hex is 82 of 255, about a third opaque.
   */
  readonly accent: string
  readonly surface: string
}

/**
 * The Record type demands an entry for each ExchangePane, so a new pane fails to compile until its
 * look is given.
 */
const PANES: Readonly<Record<ExchangePane, PaneLook>> = {
  return: {
    title: '退回',
    icon: 'PackageMinus',
    accent: Colors.warning.main,
    surface: Colors.warning.light,
  },
  out: {
    title: '换出',
    icon: 'PackagePlus',
    accent: Colors.primary.main,
    surface: Colors.primary.light,
  },
}

/**
 * The tab and the add button are siblings, not nested, so a press on 添加 calls onAdd without
 * onPress. Whether the pane also changes is up to the parent.
 */
function Segment({
  title,
  icon,
  accent,
  surface,
  quantity,
  isActive,
  onPress,
  onAdd,
}: PaneLook & {
  readonly quantity: number
  readonly isActive: boolean
  readonly onPress: () => void
  readonly onAdd: () => void
}) {
  // One size serves as width and height, and half of it as radius, which keeps the badge a circle:
  // 32 gives a radius of 16.
  const badge = useChromeSize(32)
  // Shown below the title and also read out in the tab's label, after the title. The browser tests
  // find a tab by a label that starts with its title.
  const pieces = `${formatScreenQty(quantity)}件`
  return (
    <View
      style={[styles.segment, isActive && { borderColor: `${accent}52`, backgroundColor: surface }]}
    >
      <Pressable
        role="tab"
        aria-selected={isActive}
        aria-label={`${title} ${pieces}`}
        onPress={onPress}
        style={styles.tab}
      >
        <View
          style={[
            styles.badge,
            { width: badge, height: badge, borderRadius: badge / 2, backgroundColor: surface },
          ]}
        >
          <AppIcon name={icon} size={useChromeSize(18)} color={accent} />
        </View>
        <View style={styles.texts}>
          <AppText role="body" style={styles.title}>
            {title}
          </AppText>
          <AppText role="meta" numberOfLines={1} style={styles.quantity}>
            {pieces}
          </AppText>
        </View>
      </Pressable>
      <TouchArea
        accessibilityLabel={`添加${title}`}
        hitSlop={ADD_SLOP}
        onPress={onAdd}
        style={styles.add}
      >
        <AppText role="action" style={{ color: accent, fontWeight: '600' }}>
          添加
        </AppText>
      </TouchArea>
    </View>
  )
}

/**
 * Adds 6 above and 6 below the button's minimum height of 40, which makes the touchable height 52,
 * the same as the tab beside it.
 */
const ADD_SLOP = { top: 6, bottom: 6, left: 4, right: 4 } as const

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', gap: Spacing.sm, padding: Spacing.sm },
  segment: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    borderWidth: 1,
    borderColor: Colors.border.light,
    borderRadius: Radius.item,
    backgroundColor: Colors.background.primary,
  },
  tab: {
    flex: 1,
    minWidth: 0,
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.sm,
    paddingLeft: Spacing.sm,
  },
  badge: { alignItems: 'center', justifyContent: 'center' },
  texts: { flexShrink: 1 },
  title: { fontWeight: '600' },
  quantity: { color: Colors.text.secondary, fontVariant: ['tabular-nums'] },
  add: { minHeight: 40, justifyContent: 'center', paddingHorizontal: Spacing.md },
})
