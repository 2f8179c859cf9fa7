/*
 * Draws tabs side by side, either in equal shares of the width or, when `scrollable`, in a strip
 * that moves sideways. The parent holds `activeKey`; a press only reports the key of its tab. The
 * bar works out once what its tabs have in common, the minimum height and the widest label, and
 * hands both down, while each tab derives its own font size and touch margin.
 */
import {
  Pressable,
  ScrollView,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native'
import { TouchMargin } from '../containers/TouchMargin'
import { thumbSlop } from '../containers/thumbSlop'
import { useContentDensity } from '../density/ContentDensityProvider'
import { typeRoleSize } from '../density/tables'
import { useSettingsChromeMetrics } from '../density/useDensityTokens'
import { FittingText } from '../text/FittingText'
import { Colors, Radius, Spacing } from '../tokens'

export interface TabItem<Key extends string> {
  /**
   * Must be unique among the items: it is the React key, decides which tab is active and ends the
   * default test id.
   */
  readonly key: Key
  readonly label: string
  readonly disabled?: boolean | undefined
  readonly testID?: string | undefined
}

export interface SegmentedTabBarProps<Key extends string> {
  readonly items: readonly TabItem<Key>[]
  /**
   * When undefined, or the key of no item, no tab is drawn as active.
   */
  readonly activeKey: Key | undefined
  /** Also for the tab that is active already. */
  readonly onChange: (key: Key) => void
  /** "contained": boxes in a white card. "underline": the main tabs of a screen. */
  readonly variant?: 'contained' | 'underline' | undefined
  /** For more tabs than fit: each is then as wide as its label. */
  readonly scrollable?: boolean | undefined
  readonly style?: StyleProp<ViewStyle>
  readonly testID?: string | undefined
}

export function SegmentedTabBar<Key extends string>({
  items,
  activeKey,
  onChange,
  variant = 'contained',
  scrollable = false,
  style,
  testID = 'segmented-tab-bar',
}: SegmentedTabBarProps<Key>) {
  const chrome = useSettingsChromeMetrics()
  const minHeight =
    variant === 'contained' ? chrome.segmentedTabMinHeight : chrome.segmentedTabUnderlineMinHeight
  // Starts from an empty text, which is also the result when there are no items. Of labels equally
  // wide the first one stays.
  const widest = items.reduce(
    (wide, { label }) => (widthOf(label) > widthOf(wide) ? label : wide),
    '',
  )
  const tabs = items.map((item) => (
    <Tab
      key={item.key}
      label={item.label}
      // In equal shares all labels have the size of the one that needs the most room.
      measuredLabel={scrollable ? item.label : widest}
      isActive={item.key === activeKey}
      disabled={item.disabled ?? false}
      variant={variant}
      minHeight={minHeight}
      hugsLabel={scrollable}
      onPress={() => onChange(item.key)}
      testID={item.testID ?? `${testID}-${item.key}`}
    />
  ))
  if (!scrollable) {
    return (
      <View role="tablist" testID={testID} style={[styles.row, style]}>
        {tabs}
      </View>
    )
  }
  // A strip that scrolls would cut the touch margin of its tabs.
  const margin = thumbSlop(minHeight).top
  // The padding makes room inside the strip for the touch margin, and the equal negative margin
  // takes that room back outside, so the layout around it doesn't move. For tabs 32 high that is 6
  // points within and -6 without. A `marginVertical` in the caller's `style` replaces the negative
  // one.
  return (
    <ScrollView
      horizontal
      role="tablist"
      showsHorizontalScrollIndicator={false}
      testID={testID}
      style={[styles.strip, { marginVertical: -margin }, style]}
      contentContainerStyle={[styles.row, styles.stripContent, { paddingVertical: margin }]}
    >
      {tabs}
    </ScrollView>
  )
}

/** In Chinese letters, which are the widest. */
function widthOf(label: string): number {
  // The pattern is a range from space to tilde, which covers the printable ASCII characters. Each
  // of them counts 0.6, anything else 1: 'VIP会员' is 5 - 0.4 * 3 = 3.8. Without a match the result
  // is null, hence the 0.
  return label.length - 0.4 * (label.match(/[ -~]/g)?.length ?? 0)
}

interface TabProps {
  readonly label: string
  /**
   * Goes to the fitting of the text in place of `label`, which is what is shown.
   */
  readonly measuredLabel: string
  readonly isActive: boolean
  readonly disabled: boolean
  readonly variant: 'contained' | 'underline'
  readonly minHeight: number
  readonly hugsLabel: boolean
  readonly onPress: () => void
  readonly testID: string
}

function Tab({
  label,
  measuredLabel,
  isActive,
  disabled,
  variant,
  minHeight,
  hugsLabel,
  onPress,
  testID,
}: TabProps) {
  const fontSize = typeRoleSize(useContentDensity(), 'label')
  // Without a width the margin is 0 at the sides, so the touch areas of neighbours don't overlap.
  const hitSlop = thumbSlop(minHeight)
  return (
    <Pressable
      accessibilityRole="tab"
      aria-selected={isActive}
      disabled={disabled}
      hitSlop={hitSlop}
      onPress={onPress}
      testID={testID}
      style={({ pressed }) => [
        styles.tab,
        hugsLabel ? styles.hugging : styles.share,
        { minHeight },
        styles[variant],
        isActive && ACTIVE_STYLES[variant],
        disabled && styles.disabled,
        pressed && styles.pressed,
      ]}
    >
      <TouchMargin hitSlop={hitSlop} />
      <FittingText
        hugsText
        adjustsFontSizeToFit
        measureText={measuredLabel}
        maxFontSize={fontSize}
        minFontSize={fontSize * SMALLEST_SCALE}
        style={[styles.label, isActive && styles.activeLabel]}
      >
        {label}
      </FittingText>
    </Pressable>
  )
}

/**
 * A label whose full size is 14 shrinks to 11.9 at the least.
 */
const SMALLEST_SCALE = 0.85

/**
 * `contained` and `underline` are looked up by the name of the variant, so the names must agree.
 * An idle underlined tab has a transparent border of the same 2 points, or its label would jump
 * when it becomes active. `minWidth: 0` lets a tab be narrower than its label, which keeps the
 * shares equal.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: Spacing.xs },
  strip: { flexGrow: 0 },
  stripContent: { paddingHorizontal: Spacing.xs },
  tab: { alignItems: 'center', justifyContent: 'center', paddingHorizontal: Spacing.xs },
  hugging: { paddingHorizontal: Spacing.md },
  share: { flex: 1, minWidth: 0 },
  disabled: { opacity: 0.45 },
  pressed: { opacity: 0.8 },
  contained: { borderRadius: Radius.input, backgroundColor: Colors.background.secondary },
  activeContained: { backgroundColor: Colors.primary.light },
  underline: { borderBottomWidth: 2, borderBottomColor: 'transparent' },
  activeUnderline: { borderBottomColor: Colors.primary.main },
  label: { color: Colors.text.secondary, fontWeight: '600', textAlign: 'center' },
  activeLabel: { color: Colors.primary.main },
})

/**
 * Needs the same keys as the variants, and must come after `styles`, which it reads while the
 * module loads.
 */
const ACTIVE_STYLES = { contained: styles.activeContained, underline: styles.activeUnderline }

/** The card for contained tabs that stand on the grey of a page. */
export const segmentedTabBarShellStyles = StyleSheet.create({
  shell: {
    marginHorizontal: Spacing.lg,
    marginBottom: Spacing.sm,
    padding: Spacing.xs,
    borderRadius: Radius.item,
    backgroundColor: Colors.background.primary,
  },
})
