import { formatCurrencyCompact } from '@corvane/shared/money'
import { StyleSheet } from 'react-native'
import {
  type PartnerBalanceQuery,
  useProjectedPartnerAccountBalance,
} from '../../../partners/data/usePartnerBalanceQuery'
import { AppText } from '../../../ui/AppText'
import { ChoiceRow } from '../../../ui/choices/ChoiceRow'
import { DetailCard } from '../../../ui/detail/DetailCard'
import { Colors, Spacing } from '../../../ui/tokens'
import type { DocumentForm } from '../../data/form/useDocumentForm'
import { useSessionShop } from '../../data/useSessionShop'
import { LinkedOrderList } from '../../detail/settle/LinkedOrderList'
import { MoneyFormPage, type MoneyFormPageProps } from './MoneyFormPage'
import { beyondOrders, type SettledOrder, type SettlingValues } from './settlingForm'

export interface SettlingFormViewProps<Order extends SettledOrder>
  extends Pick<MoneyFormPageProps, 'confirm'> {
  readonly partnerType: 'customer' | 'supplier'
  readonly form: DocumentForm<SettlingValues<Order>>
  readonly onChoosePartner: () => void
  readonly onChooseOrders: () => void
}

const WORDS = {
  customer: { amount: '收款金额', partner: '客户', unpaid: '未收', prepaid: '预收' },
  supplier: { amount: '付款金额', partner: '供应商', unpaid: '未付', prepaid: '预付' },
} as const

/** Money from a customer or to a supplier, and the documents that it settles. */
export function SettlingFormView<Order extends SettledOrder>({
  partnerType,
  form,
  onChoosePartner,
  onChooseOrders,
  confirm,
}: SettlingFormViewProps<Order>) {
  const { values, errors, setField, setMany } = form
  const { partner, orders, amount, remark, day } = values
  const words = WORDS[partnerType]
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
        label: words.amount,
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
      confirm={confirm}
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
