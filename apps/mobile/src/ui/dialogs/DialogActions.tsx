import { Pressable, StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { useActionButtonChromeStyles } from '../density/useDensityTokens'
import { Colors, Radius, Spacing } from '../tokens'

export interface DialogActionsProps {
  readonly onCancel: () => void
  readonly onConfirm: () => void
  readonly confirmLabel?: string | undefined
  readonly isDestructive?: boolean | undefined
  readonly isDisabled?: boolean | undefined
  readonly confirmTestID?: string | undefined
}

/** The action row of a dialog: cancel at the left, the answer at the right, twice as wide. */
export function DialogActions({
  onCancel,
  onConfirm,
  confirmLabel = '确定',
  isDestructive = false,
  isDisabled = false,
  confirmTestID,
}: DialogActionsProps) {
  const { minHeight, paddingVertical } = useActionButtonChromeStyles().dockPrimary
  const button = [styles.button, { minHeight, paddingVertical }]
  return (
    <View style={styles.row}>
      <Pressable
        accessibilityRole="button"
        onPress={onCancel}
        style={({ pressed }) => [button, styles.cancel, pressed && styles.pressed]}
      >
        <AppText role="action" style={styles.cancelText}>
          取消
        </AppText>
      </Pressable>
      <Pressable
        accessibilityRole="button"
        disabled={isDisabled}
        onPress={onConfirm}
        style={({ pressed }) => [
          button,
          styles.confirm,
          isDestructive && styles.destructive,
          isDisabled && styles.disabled,
          pressed && styles.pressed,
        ]}
        testID={confirmTestID}
      >
        <AppText role="action" style={isDisabled ? styles.disabledText : styles.confirmText}>
          {confirmLabel}
        </AppText>
      </Pressable>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flex: 1, flexDirection: 'row', gap: Spacing.sm },
  button: {
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: Spacing.sm,
    borderRadius: Radius.item,
  },
  pressed: { opacity: 0.7 },
  // The border keeps its shape on a grey row.
  cancel: {
    flex: 1,
    borderWidth: 1,
    borderColor: Colors.border.light,
    backgroundColor: Colors.background.tertiary,
  },
  cancelText: { color: Colors.text.secondary },
  confirm: { flex: 2, backgroundColor: Colors.primary.main },
  confirmText: { color: Colors.text.onPrimary, fontWeight: '600' },
  destructive: { backgroundColor: Colors.danger },
  disabled: { backgroundColor: Colors.interactive.disabled },
  disabledText: { color: Colors.text.tertiary, fontWeight: '600' },
})
