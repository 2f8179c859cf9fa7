/*
 * Shows a balance as a word with the amount below it, both aligned to the right.
 * getPartnerBalanceDisplay turns the number and the kind of partner into tone, label and amount;
 * the component lays them out and looks up the amount's colour by tone.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { AppText } from '../../ui/AppText'
import { Colors } from '../../ui/tokens'
import { getPartnerBalanceDisplay } from './balanceTexts'
import type { PartnerKind } from './PartnerAvatar'

export interface PartnerBalanceStackProps {
  /**
   * Undefined means not known yet, which is different from zero: zero reads as settled.
   */
  readonly balance: number | undefined
  readonly partnerKind: PartnerKind
  readonly style?: StyleProp<ViewStyle>
}

/** What a partner owes or is owed, with a word above it. */
export function PartnerBalanceStack({ balance, partnerKind, style }: PartnerBalanceStackProps) {
  // For an undefined balance the amount is '', so the second line is left out and the label '--'
  // stands alone.
  const { tone, label, amount } = getPartnerBalanceDisplay(balance, partnerKind)
  return (
    <View style={[styles.stack, style]}>
      <AppText role="label" style={styles.label}>
        {label}
      </AppText>
      {amount !== '' && (
        <AppText role="title" numberOfLines={1} style={[styles.amount, toneStyles[tone]]}>
          {amount}
        </AppText>
      )}
    </View>
  )
}

/**
 * Needs a key for each tone that can come back. These styles are applied after styles.amount, so
 * the weight 400 here wins over its 600.
 */
const toneStyles = StyleSheet.create({
  // The word above says already that it is a debt.
  debt: { color: Colors.text.primary },
  credit: { color: Colors.success.main },
  settled: { color: Colors.text.tertiary, fontWeight: '400' },
  pending: { color: Colors.text.tertiary, fontWeight: '400' },
})

const styles = StyleSheet.create({
  stack: { alignItems: 'flex-end' },
  label: { color: Colors.text.secondary },
  amount: { fontWeight: '600', fontVariant: ['tabular-nums'] },
})
