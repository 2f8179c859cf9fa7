import { getOrderUnpaid } from '@corvane/shared/ledger'
import { formatAmountCompact, formatCurrencyCompact, parseMoney } from '@corvane/shared/money'
import { StyleSheet, View } from 'react-native'
import { useInlineEditContext } from '../../../cart/ui/edit/InlineEditContext'
import { AppText } from '../../../ui/AppText'
import { DocumentTotal } from '../../../ui/business/BusinessDocumentFooter'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { thumbSlop } from '../../../ui/containers/thumbSlop'
import { useChromeSize } from '../../../ui/density/useDensityTokens'
import { Colors, Radius, Spacing } from '../../../ui/tokens'
import type { PaidAmount } from './SettlementRow'

/** Of the total, which is read out to the customer, and of what stays open of it. */
export const TOTAL_SIZE = 20

/** What stays open when less is paid than is due, with the button that pays all of it. */
export function OpenAmount({
  payable,
  label,
  text,
  onChange,
  readOnly = false,
  fullAmount = payable,
}: PaidAmount & { readonly payable: number }) {
  const fontSize = useChromeSize(TOTAL_SIZE)
  const { runWithFinalizedEdits } = useInlineEditContext()
  const open = getOrderUnpaid({ finalAmount: payable, paidAmount: parseMoney(text) })
  if (readOnly || open === 0) return null
  const word = open < 0 ? '超出' : OPEN_WORDS[label]
  return (
    <View style={styles.row}>
      <DocumentTotal
        totalLabel={word}
        totalValue={formatCurrencyCompact(Math.abs(open))}
        totalValueStyle={[{ fontSize }, open > 0 && styles.value]}
      />
      {parseMoney(text) !== fullAmount && (
        <TouchArea
          aria-label={`${label}全额`}
          hitSlop={thumbSlop(28)}
          onPress={runWithFinalizedEdits(() => onChange(formatAmountCompact(fullAmount)))}
          style={styles.button}
        >
          <AppText role="label" style={styles.buttonText}>
            全额
          </AppText>
        </TouchArea>
      )}
    </View>
  )
}

const OPEN_WORDS = { 实收: '欠', 实付: '欠', 实退: '冲减账款' } as const

const styles = StyleSheet.create({
  row: {
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.xs,
    marginLeft: Spacing.sm,
  },
  value: { color: Colors.text.primary, fontWeight: '600' },
  button: {
    minHeight: 28,
    justifyContent: 'center',
    paddingHorizontal: Spacing.sm,
    borderRadius: Radius.small,
    backgroundColor: Colors.primary.light,
  },
  buttonText: { color: Colors.primary.main, fontWeight: '600' },
})
