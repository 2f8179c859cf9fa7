import { StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { CLOSE_BUTTON_SIZE, CloseButton } from '../containers/CloseButton'
import { useChromeSize } from '../density/useDensityTokens'
import { heading } from '../heading'
import { Colors, Spacing } from '../tokens'

export type DialogHeaderVariant = 'default' | 'bar'

interface DialogHeaderProps {
  readonly title: string
  readonly variant: DialogHeaderVariant
  /** Without it there is no close button. */
  readonly onClose: (() => void) | undefined
}

export function DialogHeader({ title, variant, onClose }: DialogHeaderProps) {
  const isBar = variant === 'bar'
  const balance = { width: useChromeSize(CLOSE_BUTTON_SIZE) }
  return (
    <View style={isBar ? styles.bar : styles.plain}>
      {/* The title stands in the middle of the card. */}
      {isBar && <View style={balance} />}
      <AppText role="title" {...heading(2)} style={isBar ? styles.barTitle : styles.title}>
        {title}
      </AppText>
      {onClose && (
        <CloseButton
          {...(isBar && BAR_CLOSE)}
          onPress={onClose}
          testID="keyboard-safe-dialog-close"
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  plain: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.md,
    paddingHorizontal: 20,
    paddingTop: Spacing.lg,
    paddingBottom: Spacing.md,
  },
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.sm,
    paddingHorizontal: Spacing.md,
    paddingVertical: Spacing.sm,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: Colors.border.light,
    backgroundColor: Colors.background.secondary,
  },
  title: { flex: 1, fontWeight: '600', letterSpacing: -0.3 },
  barTitle: { flex: 1, fontWeight: '600', letterSpacing: 0.1, textAlign: 'center' },
  barClose: {
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: Colors.border.light,
    backgroundColor: Colors.background.primary,
  },
})

const BAR_CLOSE = { iconSize: 16, iconColor: Colors.text.tertiary, style: styles.barClose } as const
