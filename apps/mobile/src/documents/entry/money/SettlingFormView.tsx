import type { PartnerType } from '@corvane/shared/ledger'
import { formatCurrencyCompact } from '@corvane/shared/money'
import { useEffect } from 'react'
import { StyleSheet } from 'react-native'
import type { DocumentForm } from '../../../screenData/form/useDocumentForm'
import { AppText } from '../../../ui/AppText'
import { ChoiceRow } from '../../../ui/choices/ChoiceRow'
import { DetailCard } from '../../../ui/detail/DetailCard'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { useUnsavedChanges } from '../../../ui/navigation/useUnsavedChanges'
import { Colors, Spacing } from '../../../ui/tokens'
import { LinkedOrderList } from '../../detail/settle/LinkedOrderList'
import { usePrintableMoney } from '../../detail/share/useShareMoney'
import { PrintedSuccessDialog } from '../frame/PrintedSuccessDialog'
import { useBalance } from '../frame/useBalance'
import { MoneyFormPage } from './MoneyFormPage'
import { type OpenOrder, SETTLING_WORDS, type SettlingValues, settlingNotes } from './settlingForm'
import type { SettlingSubmission } from './useSettlingSubmit'

export interface SettlingFormViewProps<Order extends OpenOrder> {
  readonly partnerType: PartnerType
  readonly form: DocumentForm<SettlingValues<Order>>
  readonly submission: SettlingSubmission
  readonly onChoosePartner: () => void
  readonly onChooseOrders: () => void
}

/** Money from a customer or to a supplier, and the documents that it settles. */
export function SettlingFormView<Order extends OpenOrder>({
  partnerType,
  form,
  submission: { written, isSubmitting, submit },
  onChoosePartner,
  onChooseOrders,
}: SettlingFormViewProps<Order>) {
  const { values, errors, setField, setMany } = form
  const { partner, owed, orders, amount, remark, day } = values
  const words = SETTLING_WORDS[partnerType]
  const { goBack } = useMainNavigation()
  const kind = partnerType === 'customer' ? 'receipt' : 'payment'
  const receipt = usePrintableMoney(kind, written?.billNo)
  const balance = useBalance(partnerType, partner?.id)
  useEffect(() => {
    // Once written, the money has changed it.
    if (!written && balance !== owed) setField('owed', balance)
  }, [balance, owed, setField, written])
  // The debt is read, and not typed.
  useUnsavedChanges(!written && [...form.dirty].some((field) => field !== 'owed'))
  const { surplus, note } = settlingNotes(values, partnerType)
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
        error: errors.amount ?? surplus,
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
          detail={balance === undefined ? undefined : debtText(balance)}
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
        {note && (
          <AppText role="label" style={styles.note}>
            {note}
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

function debtText(balance: number): string {
  const amount = formatCurrencyCompact(Math.abs(balance))
  return balance < 0 ? `当前余 ${amount}` : `当前欠 ${amount}`
}

const styles = StyleSheet.create({
  note: { marginTop: Spacing.sm, color: Colors.text.secondary },
})
