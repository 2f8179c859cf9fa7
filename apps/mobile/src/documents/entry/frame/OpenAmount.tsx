import { getOrderUnpaid } from '@corvane/shared/ledger'
import { formatCurrencyCompact, parseMoney } from '@corvane/shared/money'
import { StyleSheet, View } from 'react-native'
import { useInlineEditContext } from '../../../cart/ui/edit/InlineEditContext'
import { AppText } from '../../../ui/AppText'
import { DocumentTotal } from '../../../ui/business/BusinessDocumentFooter'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { thumbSlop } from '../../../ui/containers/thumbSlop'
import { useChromeSize } from '../../../ui/density/useDensityTokens'
import { Colors, Radius, Spacing } from '../../../ui/tokens'
import { IN_FULL, owedAfterCredit } from './formFields'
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
  due,
  balance,
}: PaidAmount & { readonly payable: number }) {
  const fontSize = useChromeSize(TOTAL_SIZE)
  const { runWithFinalizedEdits } = useInlineEditContext()
  const open = getOrderUnpaid({ finalAmount: payable, paidAmount: parseMoney(text) })
  if (readOnly || open === 0) return null
  const figure = describeOpen(open, { label, balance })
  return (
    <View style={styles.row}>
      {figure && (
        <DocumentTotal
          totalLabel={figure.word}
          totalValue={formatCurrencyCompact(figure.yuan)}
          totalValueStyle={[{ fontSize }, open > 0 && styles.value]}
        />
      )}
      {parseMoney(text) !== due && (
        <TouchArea
          aria-label={`${label}全额`}
          hitSlop={thumbSlop(28)}
          onPress={runWithFinalizedEdits(() => onChange(IN_FULL))}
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

function describeOpen(open: number, { label, balance }: Pick<PaidAmount, 'label' | 'balance'>) {
  if (open < 0) return { word: '超出', yuan: -open }
  const setOff = { word: '冲减账款', yuan: open }
  if (label === '实退') return setOff
  if (balance === undefined) return undefined
  const owed = owedAfterCredit(open, balance)
  return owed > 0 ? { word: '欠', yuan: owed } : setOff
}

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
