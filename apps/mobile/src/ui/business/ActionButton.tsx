import {
  ActivityIndicator,
  type StyleProp,
  StyleSheet,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native'
import { AppText } from '../AppText'
import { PlatformPressable } from '../containers/PlatformPressable'
import type { spokenHint } from '../containers/spokenHint'
import { TouchMargin } from '../containers/TouchMargin'
import { thumbSlop } from '../containers/thumbSlop'
import { deadButtonStyles } from '../deadButton'
import { useActionButtonChromeStyles } from '../density/useDensityTokens'
import { Colors, Radius, Shadows, Spacing } from '../tokens'
import { blockedHint as cannotCreateHint } from './blockedHint'

export type ActionButtonVariant = 'primary' | 'secondary' | 'danger' | 'ghost' | 'outline'
export type ActionButtonSize = 'small' | 'medium' | 'large'

export interface ActionButtonProps {
  /** The label. */
  readonly children: string
  readonly onPress: () => void
  readonly loading?: boolean | undefined
  readonly disabled?: boolean | undefined
  /** Grey, but a press still arrives: the screen answers it with the reason. */
  readonly blocked?: boolean | undefined
  /** What a screen reader adds then: a `spokenHint`, if not that nothing can be created now. */
  readonly blockedHint?: ReturnType<typeof spokenHint> | undefined
  readonly variant?: ActionButtonVariant | undefined
  readonly size?: ActionButtonSize | undefined
  readonly fullWidth?: boolean | undefined
  readonly style?: StyleProp<ViewStyle>
  readonly textStyle?: StyleProp<TextStyle>
  readonly accessibilityLabel?: string | undefined
  readonly testID?: string | undefined
}

export function ActionButton({
  children,
  onPress,
  loading = false,
  disabled = false,
  blocked = false,
  blockedHint = cannotCreateHint,
  variant = 'primary',
  size = 'large',
  fullWidth = false,
  style,
  textStyle,
  accessibilityLabel = children,
  testID,
}: ActionButtonProps) {
  const chrome = useActionButtonChromeStyles()[size]
  const isDead = disabled || loading
  const isBlocked = blocked && !isDead
  const hitSlop = thumbSlop(chrome.minHeight)
  const labelStyle = [
    styles.label,
    { color: LABEL_COLORS[variant] },
    isDead && deadButtonStyles.label,
    isBlocked && styles.blockedLabel,
    textStyle,
  ]
  return (
    <PlatformPressable
      testID={testID}
      accessibilityLabel={accessibilityLabel}
      {...(isBlocked && blockedHint)}
      aria-busy={loading}
      disabled={isDead}
      hitSlop={hitSlop}
      onPress={onPress}
      style={[
        styles.button,
        boxStyles[variant],
        { paddingHorizontal: SIDE_PADDING[size] },
        chrome,
        fullWidth && styles.fullWidth,
        isDead && deadButtonStyles.box,
        isBlocked && styles.blocked,
        style,
      ]}
    >
      <TouchMargin hitSlop={hitSlop} />
      {/* It keeps its width while it works: what stands beside it must not move. */}
      <AppText role="action" aria-hidden={loading} style={[labelStyle, loading && styles.unseen]}>
        {children}
      </AppText>
      {loading && (
        <View style={styles.busy}>
          <ActivityIndicator size="small" color={Colors.text.disabled} />
          <AppText role="action" numberOfLines={1} ellipsizeMode="clip" style={labelStyle}>
            处理中...
          </AppText>
        </View>
      )}
    </PlatformPressable>
  )
}

const SIDE_PADDING = { small: 16, medium: 20, large: 24 } as const

const LABEL_COLORS = {
  primary: Colors.background.primary,
  secondary: Colors.text.primary,
  danger: Colors.background.primary,
  ghost: Colors.primary.main,
  outline: Colors.primary.main,
} as const

const boxStyles = StyleSheet.create({
  primary: {
    backgroundColor: Colors.primary.main,
    shadowColor: Colors.primary.main,
    shadowOffset: { width: 0, height: 6 },
    shadowOpacity: 0.3,
    shadowRadius: 10,
    elevation: 8,
  },
  secondary: {
    borderWidth: 1.5,
    borderColor: Colors.border.default,
    backgroundColor: Colors.background.secondary,
  },
  danger: { backgroundColor: Colors.danger, ...Shadows.card },
  ghost: { backgroundColor: 'transparent' },
  outline: {
    borderWidth: 1.5,
    borderColor: Colors.primary.main,
    backgroundColor: 'transparent',
  },
})

const styles = StyleSheet.create({
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: Radius.item,
  },
  fullWidth: { width: '100%' },
  blocked: {
    borderWidth: 1,
    borderColor: Colors.border.light,
    backgroundColor: Colors.background.tertiary,
    shadowOpacity: 0,
    elevation: 0,
  },
  label: { flexShrink: 1, fontWeight: '600', letterSpacing: -0.3, textAlign: 'center' },
  blockedLabel: { color: Colors.text.tertiary },
  unseen: { opacity: 0 },
  busy: {
    ...StyleSheet.absoluteFill,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: Spacing.xs,
  },
})
