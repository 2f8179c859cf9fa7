/*
 * Draws the button that stands for a list's filters: an icon, a label, a count when there is one,
 * and a chevron. It holds no state of its own. The caller passes `expanded` and `activeCount` and
 * has to flip `expanded` in `onPress`, or the chevron never turns.
 */
import { StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { TouchArea } from '../containers/TouchArea'
import { thumbSlop } from '../containers/thumbSlop'
import { useChromeSize } from '../density/useDensityTokens'
import { AppIcon } from '../icons/AppIcon'
import { INPUT_FIELD_TOKENS } from '../inputs/tokens'
import { Colors, Radius, Spacing } from '../tokens'

export interface FilterTriggerButtonProps {
  readonly expanded?: boolean | undefined
  /** How many filters are in force. */
  readonly activeCount?: number | undefined
  readonly showChevron?: boolean | undefined
  readonly onPress: () => void
  readonly label?: string | undefined
  /** "action": as high as the buttons of a toolbar. */
  readonly size?: 'compact' | 'action' | undefined
  readonly testID?: string | undefined
}

/** Opens and closes the filters of a list, and tells how many there are. */
export function FilterTriggerButton({
  expanded = false,
  activeCount = 0,
  showChevron = true,
  onPress,
  label = '筛选',
  size = 'compact',
  testID,
}: FilterTriggerButtonProps) {
  // These three hook calls run on each render, also when the chevron is hidden, because hooks may
  // not be called conditionally.
  const height = useChromeSize(HEIGHTS[size])
  const iconSize = useChromeSize(18)
  const chevronSize = useChromeSize(16)
  // Closed filters that are still in force keep the button highlighted: with `expanded` false and
  // `activeCount` 2 it is on, shows the badge 2 and points its chevron down.
  const isOn = expanded || activeCount > 0
  const color = isOn ? Colors.primary.main : Colors.text.secondary
  // An explicit accessibility label replaces the texts inside for a screen reader, so the count
  // has to be repeated in it: "筛选，2 项". The touch slop is worked out from the same height as is
  // drawn, so the two change together.
  return (
    <TouchArea
      accessibilityLabel={activeCount > 0 ? `${label}，${activeCount} 项` : label}
      aria-expanded={expanded}
      hitSlop={thumbSlop(height)}
      onPress={onPress}
      style={[styles.trigger, { height }, isOn && styles.activeTrigger]}
      testID={testID}
    >
      <AppIcon name="Filter" size={iconSize} color={color} />
      <AppText role="label" numberOfLines={1} style={[styles.label, { color }]}>
        {label}
      </AppText>
      {activeCount > 0 && (
        <View style={styles.count}>
          <AppText role="meta" style={styles.countText}>
            {activeCount}
          </AppText>
        </View>
      )}
      {showChevron && (
        <AppIcon
          name={expanded ? 'ChevronUp' : 'ChevronDown'}
          size={chevronSize}
          color={isOn ? Colors.primary.main : Colors.text.tertiary}
        />
      )}
    </TouchArea>
  )
}

/**
 * Unscaled heights. They pass through `useChromeSize` before use, so don't read them as final
 * sizes.
 */
const HEIGHTS = {
  compact: INPUT_FIELD_TOKENS.compactHeight,
  action: INPUT_FIELD_TOKENS.searchActionSize,
} as const

const styles = StyleSheet.create({
  trigger: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: Spacing.xs,
    minWidth: 44,
    paddingHorizontal: Spacing.md,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: Colors.border.light,
    borderRadius: Radius.item,
    backgroundColor: Colors.background.secondary,
  },
  activeTrigger: { borderColor: Colors.primary.main, backgroundColor: Colors.primary.light },
  label: { fontWeight: '700' },
  count: {
    minWidth: 18,
    minHeight: 18,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: Spacing.xs,
    borderRadius: Radius.round,
    backgroundColor: Colors.primary.main,
  },
  countText: { color: Colors.text.onPrimary, fontWeight: '700' },
})
