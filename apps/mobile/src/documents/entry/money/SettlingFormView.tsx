import type { PartnerType } from '@corvane/shared/ledger'
import { formatCurrencyCompact } from '@corvane/shared/money'
import { StyleSheet } from 'react-native'
import {
  type PartnerBalanceQuery,
  useProjectedPartnerAccountBalance,
} from '../../../partners/data/usePartnerBalanceQuery'
import { AppText } from '../../../ui/AppText'
import { ChoiceRow } from '../../../ui/choices/ChoiceRow'
import { DetailCard } from '../../../ui/detail/DetailCard'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { Colors, Spacing } from '../../../ui/tokens'
import type { DocumentForm } from '../../data/form/useDocumentForm'
import { useSessionShop } from '../../data/useSessionShop'
import { LinkedOrderList } from '../../detail/settle/LinkedOrderList'
import { usePrintableMoney } from '../../detail/share/useShareMoney'
import { PrintedSuccessDialog } from '../frame/PrintedSuccessDialog'
import { MoneyFormPage } from './MoneyFormPage'
import {
  beyondOrders,
  SETTLING_WORDS,
  type SettledOrder,
  type SettlingValues,
} from './settlingForm'
import type { SettlingSubmission } from './useSettlingSubmit'

export interface SettlingFormViewProps<Order extends SettledOrder> {
  readonly partnerType: PartnerType
  readonly form: DocumentForm<SettlingValues<Order>>
  readonly submission: SettlingSubmission
  readonly onChoosePartner: () => void
  readonly onChooseOrders: () => void
}

/** Money from a customer or to a supplier, and the documents that it settles. */
export function SettlingFormView<Order extends SettledOrder>({
  partnerType,
  form,
  submission: { written, isSubmitting, submit },
  onChoosePartner,
  onChooseOrders,
}: SettlingFormViewProps<Order>) {
  const { values, errors, setField, setMany } = form
  const { partner, orders, amount, remark, day } = values
  const words = SETTLING_WORDS[partnerType]
  const { goBack } = useMainNavigation()
  const kind = partnerType === 'customer' ? 'receipt' : 'payment'
  const receipt = usePrintableMoney(kind, written?.billNo)
  const balance = useProjectedPartnerAccountBalance({
    ...useSessionShop(),
    partnerType,
    partnerId: partner?.id ?? '',
  })
  const beyond = beyondOrders(values)
  const remove = (id: string) =>
    setField(
      'orders',
      orders.filter((order) => order.id !== id),
    )
  return (
    <MoneyFormPage
      amount={{
        label: `${words.money}金额`,
        value: amount,
        error: errors.amount,
        onChangeText: (text) => setMany({ amount: text, isAmountTyped: text !== '' }),
      }}
      method={values.method}
      onMethodChange={(method) => setField('method', method)}
      remark={remark}
      onRemarkChange={(text) => setField('remark', text)}
      day={day}
      onDayChange={(chosen) => setField('day', chosen)}
      remarkInputId={`${partnerType}-money-remark`}
      confirm={{
        label: `确认${words.money}`,
        onPress: () => void submit(),
        loading: isSubmitting,
      }}
    >
      <DetailCard>
        <ChoiceRow
          label={words.partner}
          value={partner?.name ?? ''}
          placeholder={`选择${words.partner}`}
          detail={partner && debtText(balance)}
          error={errors.partner}
          onPress={onChoosePartner}
        />
        <ChoiceRow
          label="关联单据"
          value={orders.length > 0 ? `${orders.length} 笔` : ''}
          placeholder="不关联"
          disabled={!partner}
          onPress={onChooseOrders}
        />
        <LinkedOrderList
          orders={orders}
          amountLabel={words.unpaid}
          testID="linked-orders"
          rowTestIDPrefix="linked-order"
          tipScene={`${partnerType}-money`}
          onRemove={remove}
        />
        {beyond > 0 && (
          <AppText role="label" style={styles.beyond}>
            {`超出所选单据 ${formatCurrencyCompact(beyond)}，冲抵其他欠款或记为${words.prepaid}`}
          </AppText>
        )}
      </DetailCard>
      {written && (
        <PrintedSuccessDialog
          document={receipt}
          title={`${words.money}成功`}
          billNo={written.billNo}
          amount={{ label: `${words.money}金额`, yuan: written.amount }}
          nextLabel="完成"
          onNext={goBack}
        />
      )}
    </MoneyFormPage>
  )
}

function debtText({
  status,
  data: { balance },
}: PartnerBalanceQuery<{ readonly balance: number }>): string | undefined {
  if (status !== 'ready') return undefined
  const amount = formatCurrencyCompact(Math.abs(balance), { grouping: true })
  return balance < 0 ? `当前余 ${amount}` : `当前欠 ${amount}`
}

const styles = StyleSheet.create({
  beyond: { marginTop: Spacing.sm, color: Colors.text.secondary },
})
