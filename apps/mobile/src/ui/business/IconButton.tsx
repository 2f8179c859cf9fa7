import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { AppText } from '../AppText'
import { TouchArea } from '../containers/TouchArea'
import { thumbSlop } from '../containers/thumbSlop'
import { useContentDensity } from '../density/ContentDensityProvider'
import { chromeHeight } from '../density/tables'
import { AppIcon } from '../icons/AppIcon'
import { Colors, Spacing } from '../tokens'

interface IconButtonLook {
  /** Empty for a button of words alone. */
  readonly icon: string
  /** Kept in every state. */
  readonly color?: string | undefined
  readonly disabled?: boolean | undefined
  readonly active?: boolean | undefined
  readonly size?: 'small' | 'medium' | 'large' | undefined
  readonly variant?: 'default' | 'primary' | 'danger' | undefined
  readonly onPress?: (() => void) | undefined
  readonly style?: StyleProp<ViewStyle>
  readonly testID?: string | undefined
}

/** A button without words needs a spoken name. */
export type IconButtonProps = IconButtonLook &
  (
    | { readonly label: string; readonly accessibilityLabel?: string | undefined }
    | { readonly label?: undefined; readonly accessibilityLabel: string }
  )

export function IconButton({
  icon,
  label,
  accessibilityLabel = label,
  color,
  disabled = false,
  active = false,
  size = 'medium',
  variant = 'default',
  onPress,
  style,
  testID,
}: IconButtonProps) {
  const { padding, side, icon: compactIcon, labelRole } = SIZES[size]
  const density = useContentDensity()
  const minSide = chromeHeight(density, side)
  const isFilled = variant !== 'default' || active
  const ownColor = disabled ? Colors.text.tertiary : Colors.text.primary
  const faded = disabled && styles.faded
  return (
    <TouchArea
      testID={testID}
      accessibilityLabel={accessibilityLabel}
      {...(active && SPOKEN_ACTIVE)}
      disabled={disabled}
      hitSlop={thumbSlop(minSide, minSide)}
      onPress={onPress}
      style={[
        styles.button,
        padding,
        { minWidth: minSide, minHeight: minSide },
        variantStyles[variant],
        active && styles.active,
        disabled && styles.disabled,
        style,
      ]}
    >
      <View style={faded}>
        <AppIcon
          name={icon}
          size={chromeHeight(density, compactIcon)}
          color={color ?? (isFilled ? Colors.text.onPrimary : ownColor)}
        />
      </View>
      {label !== undefined && (
        <AppText role={labelRole} style={[styles.label, faded]}>
          {label}
        </AppText>
      )}
      {active && <View style={styles.dot} />}
    </TouchArea>
  )
}

/** Devices know a chosen button, browsers a pressed one. */
const SPOKEN_ACTIVE = { accessibilityState: { selected: true }, 'aria-pressed': true } as const

const SIZES = {
  small: { padding: paddings(8, 6), side: 36, icon: 16, labelRole: 'meta' },
  medium: { padding: paddings(12, 8), side: 48, icon: 20, labelRole: 'label' },
  large: { padding: paddings(16, 10), side: 56, icon: 24, labelRole: 'label' },
} as const

function paddings(paddingHorizontal: number, paddingVertical: number) {
  return { paddingHorizontal, paddingVertical }
}

const variantStyles = StyleSheet.create({
  default: { backgroundColor: Colors.background.secondary },
  primary: { borderColor: Colors.primary.main, backgroundColor: Colors.primary.main },
  danger: { borderColor: Colors.danger, backgroundColor: Colors.danger },
})

const styles = StyleSheet.create({
  button: {
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderColor: Colors.border.light,
    borderRadius: 10,
  },
  active: {
    borderColor: Colors.danger,
    backgroundColor: Colors.danger,
    shadowColor: Colors.danger,
    shadowOffset: { width: 0, height: 2 },
    shadowOpacity: 0.3,
    shadowRadius: 4,
    elevation: 3,
  },
  disabled: {
    borderColor: Colors.interactive.disabled,
    backgroundColor: Colors.interactive.disabled,
    opacity: 0.5,
  },
  faded: { opacity: 0.5 },
  label: { marginTop: Spacing.xxs, fontWeight: '500', textAlign: 'center' },
  dot: {
    position: 'absolute',
    top: 4,
    right: 4,
    width: 8,
    height: 8,
    borderRadius: 4,
    backgroundColor: Colors.background.primary,
  },
})
