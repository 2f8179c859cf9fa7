import { StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { TouchArea } from '../containers/TouchArea'
import { AppIcon } from '../icons/AppIcon'
import { IconNames } from '../icons/names'
import { Colors, Radius, Spacing } from '../tokens'

export type DialogHeaderVariant = 'default' | 'bar'

interface DialogHeaderProps {
  readonly title: string
  readonly variant: DialogHeaderVariant
  readonly onClose: () => void
}

export function DialogHeader({ title, variant, onClose }: DialogHeaderProps) {
  const isBar = variant === 'bar'
  return (
    <View style={isBar ? styles.bar : styles.plain}>
      {/* Balances the close button: the title stands in the middle of the card. */}
      {isBar && <View style={styles.box} />}
      <AppText role="title" style={isBar ? styles.barTitle : styles.title}>
        {title}
      </AppText>
      <TouchArea
        accessibilityLabel="关闭"
        hitSlop={TO_FINGER_SIZE}
        onPress={onClose}
        style={[styles.box, isBar ? styles.barClose : styles.close]}
        testID="keyboard-safe-dialog-close"
      >
        <AppIcon
          name={IconNames.Close}
          size={isBar ? 16 : 18}
          color={isBar ? Colors.text.tertiary : Colors.text.secondary}
        />
      </TouchArea>
    </View>
  )
}

const TO_FINGER_SIZE = { top: 6, bottom: 6, left: 6, right: 6 }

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
  box: { width: 32, height: 32, alignItems: 'center', justifyContent: 'center' },
  close: { borderRadius: Radius.round, backgroundColor: Colors.background.tertiary },
  barClose: {
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: Colors.border.light,
    borderRadius: Radius.round,
    backgroundColor: Colors.background.primary,
  },
})
