/** What a partner owes or is owed, in a line of its own or with a word above it. */

import { formatLabeledImpactAmount } from '@corvane/shared/money'
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native'
import { AppText } from '../../ui/AppText'
import { Colors } from '../../ui/tokens'
import { getPartnerBalanceDisplay, getPartnerBalanceTone } from './balanceTexts'
import type { PartnerKind } from './PartnerAvatar'

export interface PartnerBalanceTextProps {
  /** None until the balances are ready. */
  readonly balance: number | undefined
  readonly creditPrefix?: string | undefined
  readonly style?: StyleProp<TextStyle>
}

export function PartnerBalanceText({
  balance,
  creditPrefix = '余额 ',
  style,
}: PartnerBalanceTextProps) {
  const tone = getPartnerBalanceTone(balance)
  const amount = balance === undefined ? '--' : formatLabeledImpactAmount(balance)
  return (
    <AppText role="numeric" numberOfLines={1} style={[styles.amount, toneStyles[tone], style]}>
      {tone === 'credit' ? creditPrefix + amount : amount}
    </AppText>
  )
}

export interface PartnerBalanceStackProps {
  readonly balance: number | undefined
  readonly partnerKind: PartnerKind
  readonly style?: StyleProp<ViewStyle>
}

export function PartnerBalanceStack({ balance, partnerKind, style }: PartnerBalanceStackProps) {
  const { tone, label, amount } = getPartnerBalanceDisplay(balance, partnerKind)
  return (
    <View style={[styles.stack, style]}>
      <AppText role="label" style={styles.label}>
        {label}
      </AppText>
      {amount !== '' && (
        <AppText
          role="title"
          numberOfLines={1}
          style={[styles.amount, toneStyles[tone], tone === 'debt' && styles.stackedDebt]}
        >
          {amount}
        </AppText>
      )}
    </View>
  )
}

const toneStyles = StyleSheet.create({
  debt: { color: Colors.error.main },
  credit: { color: Colors.success.main },
  settled: { color: Colors.text.tertiary, fontWeight: '400' },
  pending: { color: Colors.text.tertiary, fontWeight: '400' },
})

const styles = StyleSheet.create({
  stack: { alignItems: 'flex-end' },
  label: { color: Colors.text.secondary },
  amount: { fontWeight: '600', fontVariant: ['tabular-nums'] },
  // The word above says already that it is a debt.
  stackedDebt: { color: Colors.text.primary },
})
