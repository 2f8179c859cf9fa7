import { getOrderUnpaid } from '@corvane/shared/ledger'
import {
  formatAmountCompact,
  formatCurrencyCompact,
  parseMoney,
  safeSubtract,
} from '@corvane/shared/money'
import { StyleSheet, View } from 'react-native'
import { useInlineEditContext } from '../../../cart/ui/edit/InlineEditContext'
import { useDatabase } from '../../../database/DatabaseProvider'
import { queryPartnerAccountBalance } from '../../../queries/partners/balances'
import { useLiveRead } from '../../../screenData/useLiveRead'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { AppText } from '../../../ui/AppText'
import { DocumentTotal } from '../../../ui/business/BusinessDocumentFooter'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { thumbSlop } from '../../../ui/containers/thumbSlop'
import { useChromeSize } from '../../../ui/density/useDensityTokens'
import { Colors, Radius, Spacing } from '../../../ui/tokens'
import type { PaidAmount } from './SettlementRow'

/** Of the total, which is read out to the customer, and of what stays open of it. */
export const TOTAL_SIZE = 20

type OpenAmountProps = PaidAmount & { readonly payable: number }

/** What stays open when less is paid than is due, with the button that pays all of it. */
export function OpenAmount({ customerId, ...amount }: OpenAmountProps) {
  if (!customerId) return <NotPaid {...amount} credit={0} />
  return <OpenOnAccount {...amount} partnerId={customerId} />
}

/** What a customer has paid in advance, or has left of goods brought back, covers it. */
function OpenOnAccount({ partnerId, ...amount }: OpenAmountProps & { readonly partnerId: string }) {
  const database = useDatabase()
  const shop = useSessionShop()
  const account = { ...shop, partnerType: 'customer', partnerId } as const
  const { data: balance = 0 } = useLiveRead(
    () => queryPartnerAccountBalance(database, account),
    ['partner_ar_flows'],
    [shop.shopId, partnerId],
  )
  return <NotPaid {...amount} credit={-balance} />
}

function NotPaid({
  payable,
  label,
  text,
  onChange,
  readOnly = false,
  fullAmount = payable,
  credit,
}: OpenAmountProps & { readonly credit: number }) {
  const fontSize = useChromeSize(TOTAL_SIZE)
  const { runWithFinalizedEdits } = useInlineEditContext()
  const open = getOrderUnpaid({ finalAmount: payable, paidAmount: parseMoney(text) })
  if (readOnly || open === 0) return null
  const [word, yuan] = describeOpen(open, credit, OPEN_WORDS[label])
  return (
    <View style={styles.row}>
      <DocumentTotal
        totalLabel={word}
        totalValue={formatCurrencyCompact(yuan)}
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

function describeOpen(open: number, credit: number, word: string): readonly [string, number] {
  if (open < 0) return ['超出', -open]
  return open > credit ? [word, safeSubtract(open, Math.max(0, credit))] : [SET_OFF, open]
}

const SET_OFF = '冲减账款'
const OPEN_WORDS = { 实收: '欠', 实付: '欠', 实退: SET_OFF } as const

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
