/*
 * Draws a coloured card with a ¥ sign, an editable figure and, below them, the reason why the
 * figure can't be used. The text belongs to the parent: it comes in as value, and edits go out
 * through onChangeText unaltered. The card itself remembers only whether the field has the focus.
 * That one flag brightens the underline and holds back the card's own check by amountFault until
 * the field is left.
 */
import { PRICE_DECIMAL } from '@corvane/shared/recognition'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { useTypeRoleStyle } from '../../../ui/density/useDensityTokens'
import { SmartVoiceInput } from '../../../ui/inputs/SmartVoiceInput'
import { Colors, Radius, Spacing } from '../../../ui/tokens'
import { amountFault } from './amountFault'

export interface AmountInputCardProps {
  readonly label: string
  readonly value: string
  readonly onChangeText: (text: string) => void
  /**
   * Shown when amountFault has no objection to the text, and also during typing, when that check
   * is skipped. A fault in the text takes precedence over it once the field is left.
   */
  readonly error?: string | undefined
  /**
   * Label, figure and fault are drawn in the onGradient colours whatever is passed here, so the
   * colour has to contrast with those.
   */
  readonly backgroundColor?: string | undefined
}

/** The one figure that a receipt or payment is about. */
export function AmountInputCard({
  label,
  value,
  onChangeText,
  error,
  backgroundColor = Colors.primary.main,
}: AmountInputCardProps) {
  const [isFocused, setFocused] = useState(false)
  // The input's size is derived from the display role, so it follows that role's size: 30 there
  // would make the figure 39.
  const { fontSize } = useTypeRoleStyle('display')
  // Not while it is typed: 1,28 may become 1,280.
  const fault = (isFocused ? undefined : amountFault(value)) ?? error
  return (
    <View style={[styles.card, { backgroundColor }]}>
      <AppText role="label" style={styles.label}>
        {label}
      </AppText>
      <View style={styles.row}>
        <AppText role="display" style={styles.sign}>
          ¥
        </AppText>
        <View style={[styles.line, isFocused && styles.focusedLine]}>
          <SmartVoiceInput
            mode="unstyled"
            selectTextOnFocus
            showIcon={false}
            keyboardType="decimal-pad"
            placeholder="0"
            placeholderTextColor={Colors.onGradient.muted}
            inputId="settlement-amount"
            testID="settlement-amount"
            voicePurposeId={PRICE_DECIMAL}
            voiceFeedbackLabel={label}
            value={value}
            onChangeText={onChangeText}
            onFocus={() => setFocused(true)}
            onBlur={() => setFocused(false)}
            inputStyle={[styles.amount, { fontSize: fontSize * 1.3 }]}
          />
        </View>
      </View>
      {fault && (
        <AppText role="label" accessibilityLiveRegion="polite" style={styles.error}>
          {fault}
        </AppText>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  card: {
    alignItems: 'center',
    gap: Spacing.sm,
    margin: Spacing.lg,
    marginBottom: Spacing.md,
    padding: Spacing.lg,
    borderRadius: Radius.large,
  },
  label: { color: Colors.onGradient.primary, opacity: 0.8 },
  row: { flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  sign: { color: Colors.onGradient.primary, fontWeight: '700' },
  line: {
    width: 200,
    borderBottomWidth: 1,
    borderBottomColor: 'rgba(255, 255, 255, 0.5)',
  },
  focusedLine: { borderBottomColor: Colors.onGradient.primary },
  amount: {
    paddingVertical: Spacing.xs,
    color: Colors.onGradient.primary,
    fontWeight: '700',
    textAlign: 'center',
  },
  error: { color: Colors.onGradient.primary },
})
