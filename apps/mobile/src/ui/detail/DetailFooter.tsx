/*
 * Draws the action bar at the foot of a detail page: a row of icon actions above one wide primary
 * button, either of which may be missing. The footer itself settles only the spacing and hands
 * every action on to the matching button component. Both kinds of button treat loading as disabled
 * and show a spinner meanwhile. No state is kept here, so the caller has to set and clear the
 * disabled and loading flags.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { AppText } from '../AppText'
import { dockFooterStyles } from '../business/dockFooterStyles'
import { PlatformPressable } from '../containers/PlatformPressable'
import { TouchArea } from '../containers/TouchArea'
import { deadButtonStyles } from '../deadButton'
import { useIsSplitPane } from '../density/ContentDensityProvider'
import { useActionButtonChromeStyles, useChromeSize } from '../density/useDensityTokens'
import { AppIcon } from '../icons/AppIcon'
import { contentColumn } from '../layout/contentColumn'
import { Colors, Spacing } from '../tokens'

interface DetailFooterAction {
  /**
   * Doubles as the accessibility label, so the primary button keeps its name while a spinner
   * stands in place of its text.
   */
  readonly label: string
  readonly onPress: () => void
  readonly disabled?: boolean | undefined
  readonly loading?: boolean | undefined
}

export interface DetailFooterIconAction extends DetailFooterAction {
  /**
   * Must be unique within a footer: it is the React key and also the end of the test id, so "edit"
   * gives "detail-footer-action-edit".
   */
  readonly key: string
  readonly icon: string
  /**
   * Wins over the color, for the icon and the label alike.
   */
  readonly danger?: boolean | undefined
  readonly color?: string | undefined
}

export interface DetailFooterPrimaryAction extends DetailFooterAction {
  readonly icon?: string | undefined
  readonly testID?: string | undefined
}

export interface DetailFooterProps {
  readonly primaryAction?: DetailFooterPrimaryAction | undefined
  readonly iconActions?: readonly DetailFooterIconAction[] | undefined
}

/** What can be done with the record that a detail page shows. */
export function DetailFooter({ primaryAction, iconActions = [] }: DetailFooterProps) {
  const { bottom } = useSafeAreaInsets()
  // In a split pane the bottom inset is left out and the padding is plain Spacing.lg. Elsewhere
  // the content stays Spacing.sm above the inset but never gets less than Spacing.lg: an inset of
  // 34 gives 34 plus Spacing.sm if that is the larger, an inset of 0 gives the larger of the two
  // spacings.
  const paddingBottom = useIsSplitPane() ? Spacing.lg : Math.max(bottom + Spacing.sm, Spacing.lg)
  return (
    <View
      testID="detail-footer"
      style={[dockFooterStyles.dockSurface, styles.footer, { paddingBottom }]}
    >
      <View style={[contentColumn, styles.column]}>
        {iconActions.length > 0 && (
          <View style={[styles.iconRow, primaryAction && styles.abovePrimary]}>
            {iconActions.map(({ key, ...action }) => (
              <IconAction key={key} testID={`detail-footer-action-${key}`} {...action} />
            ))}
          </View>
        )}
        {primaryAction && <PrimaryAction {...primaryAction} />}
      </View>
    </View>
  )
}

function IconAction({
  testID,
  icon,
  label,
  onPress,
  disabled = false,
  loading = false,
  danger = false,
  color,
}: Omit<DetailFooterIconAction, 'key'> & { readonly testID: string }) {
  // Icon and spinner share this size, so the label hardly moves when one replaces the other.
  const iconSize = useChromeSize(ICON_SIZE)
  // Loading blocks presses too, so a second tap cannot start the action again once the caller has
  // set the flag.
  const isDead = disabled || loading
  // Danger comes first, then the given color, then the defaults. Only the defaults differ between
  // icon and label; with danger or a color both look the same.
  const iconColor = danger ? Colors.danger : (color ?? Colors.primary.main)
  const labelColor = danger ? Colors.danger : (color ?? Colors.text.secondary)
  return (
    <TouchArea
      testID={testID}
      accessibilityLabel={label}
      aria-busy={loading}
      disabled={isDead}
      hitSlop={HIT_SLOP}
      onPress={onPress}
      style={[styles.iconAction, isDead && styles.deadIconAction]}
    >
      {loading ? (
        <ActivityIndicator size={iconSize} color={iconColor} />
      ) : (
        <AppIcon name={icon} size={iconSize} color={iconColor} />
      )}
      <AppText role="meta" style={{ color: labelColor }}>
        {label}
      </AppText>
    </TouchArea>
  )
}

function PrimaryAction({
  label,
  icon,
  onPress,
  disabled = false,
  loading = false,
  testID,
}: DetailFooterPrimaryAction) {
  const { detailPrimary } = useActionButtonChromeStyles()
  const iconSize = useChromeSize(ICON_SIZE)
  const isDead = disabled || loading
  // Computed once for spinner, icon and label. The dead box style comes last in the style list
  // below, so what it sets wins over the normal look of the button.
  const color = isDead ? Colors.text.disabled : Colors.text.onPrimary
  return (
    <PlatformPressable
      testID={testID}
      accessibilityLabel={label}
      aria-busy={loading}
      disabled={isDead}
      onPress={onPress}
      style={[
        dockFooterStyles.dockPrimaryButton,
        styles.primary,
        detailPrimary,
        isDead && deadButtonStyles.box,
      ]}
    >
      {loading ? (
        <ActivityIndicator size={iconSize} color={color} />
      ) : (
        <>
          {icon && <AppIcon name={icon} size={iconSize} color={color} />}
          <AppText role="title" style={[styles.primaryLabel, { color }]}>
            {label}
          </AppText>
        </>
      )}
    </PlatformPressable>
  )
}

const ICON_SIZE = 20
/**
 * Widens the touch area by 6 points above and below only; at the sides it ends with the action
 * itself.
 */
const HIT_SLOP = { top: 6, bottom: 6 } as const

/**
 * A dead icon action fades as a whole to 0.4, whereas the primary button changes its colors
 * instead.
 */
const styles = StyleSheet.create({
  footer: { paddingTop: Spacing.md },
  column: { paddingHorizontal: Spacing.lg },
  iconRow: { flexDirection: 'row', justifyContent: 'space-around' },
  abovePrimary: { marginBottom: Spacing.md },
  iconAction: { minWidth: 56, alignItems: 'center', gap: Spacing.xs },
  deadIconAction: { opacity: 0.4 },
  primary: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: Spacing.sm,
    backgroundColor: Colors.primary.main,
  },
  primaryLabel: { fontWeight: '600' },
})
