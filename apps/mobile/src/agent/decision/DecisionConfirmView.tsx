import type { DecisionCardPayload } from '@corvane/shared/ai'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { PlatformPressable } from '../../ui/containers/PlatformPressable'
import { Colors, Radius, Spacing } from '../../ui/tokens'

interface DecisionConfirmViewProps {
  readonly payload: Extract<DecisionCardPayload, { readonly mode: 'confirm' }>
  readonly handleConfirm: () => void
  readonly disabled: boolean
}

/** What is about to happen, for a yes. */
export function DecisionConfirmView({
  payload: { summary, details = [], confirmLabel },
  handleConfirm,
  disabled,
}: DecisionConfirmViewProps) {
  return (
    <View style={styles.content}>
      <AppText role="body">{summary}</AppText>
      {details.map((detail) => (
        <AppText key={detail} role="label" style={styles.detailLine}>
          {`• ${detail}`}
        </AppText>
      ))}
      <PlatformPressable
        accessibilityRole="button"
        disabled={disabled}
        onPress={handleConfirm}
        style={[styles.confirmButton, disabled && styles.disabled]}
      >
        <AppText role="action" style={[styles.confirmText, disabled && styles.disabledText]}>
          {confirmLabel || '确认'}
        </AppText>
      </PlatformPressable>
    </View>
  )
}

const styles = StyleSheet.create({
  content: { gap: Spacing.sm },
  detailLine: { color: '#555555' },
  confirmButton: {
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    marginTop: Spacing.sm,
    borderRadius: Radius.input,
    backgroundColor: '#4F46E5',
  },
  confirmText: { color: Colors.text.onPrimary, fontWeight: '600' },
  disabled: { backgroundColor: '#E0E0E0' },
  disabledText: { color: '#999999' },
})
