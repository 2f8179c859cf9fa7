/*
 * Shows one form for both directions of money, with partnerType choosing the words, the balance
 * and the kind of printed document. The form's orders keep the unpaid amounts they were stored
 * with, while useOrdersByNow lays the current ones over them. That second list is what is shown
 * and submitted, and settlingNotes compares the two. Once the money is written, a dialog offers
 * the printable document and its button leaves the page.
 */
import type { PartnerType } from '@corvane/shared/ledger'
import { formatCurrencyCompact } from '@corvane/shared/money'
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
import { useOrdersByNow } from './useOrdersByNow'
import type { SettlingSubmission } from './useSettlingSubmit'

export interface SettlingFormViewProps<Order extends OpenOrder> {
  readonly partnerType: PartnerType
  readonly form: DocumentForm<SettlingValues<Order>>
  readonly submission: SettlingSubmission<Order>
  readonly onChoosePartner: () => void
  /** With those that are chosen and still open. */
  readonly onChooseOrders: (orders: readonly Order[]) => void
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
  const { partner, amount, remark, day } = values
  const words = SETTLING_WORDS[partnerType]
  const { goBack } = useMainNavigation()
  const kind = partnerType === 'customer' ? 'receipt' : 'payment'
  // Called at each render, with undefined until there is a bill number, since a hook can't wait
  // for a condition.
  const receipt = usePrintableMoney(kind, written?.billNo)
  // While this is undefined the partner row shows no debt, and settlingNotes can't call an amount
  // a surplus.
  const balance = useBalance(partnerType, partner?.id)
  const orders = useOrdersByNow(partnerType, values.orders)
  // Written money no longer counts as unsaved, even if fields are still dirty, so the dialog's
  // button doesn't leave unsaved work behind.
  useUnsavedChanges(!written && form.dirty.size > 0)
  const { status } = form.submission
  // Once it is written, the money itself has changed what is owed.
  const isWritten = status === 'submitting' || status === 'success'
  // Paying 500 on a sole debt of 500 brings both the open amount and the balance to 0. Compared
  // with that, the same 500 would look like a surplus, and the order like one that somebody else
  // had settled.
  const notes = isWritten ? {} : settlingNotes(values, { orders, owed: balance }, partnerType)
  // Filters the current list, so the orders that stay enter the form with their present unpaid
  // amounts. Later doubts are measured against those, and an amount that isn't typed becomes their
  // total.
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
        error: errors.amount ?? notes.surplus,
        // Clearing the field ends the typed state, so the next change of the orders fills in their
        // total again. Both fields are set together because one describes the other.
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
        // Passes the orders and notes of this render, so the question before writing rests on what
        // the user sees.
        onPress: () => void submit(orders, notes),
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
          error={notes.doubt}
          disabled={!partner}
          onPress={() => onChooseOrders(orders.filter(({ unpaidAmount }) => unpaidAmount > 0))}
        />
        <LinkedOrderList
          orders={orders}
          amountLabel={words.unpaid}
          testID="linked-orders"
          rowTestIDPrefix="linked-order"
          tipScene={`${partnerType}-money`}
          onRemove={remove}
        />
        {notes.note && (
          <AppText role="label" style={styles.note}>
            {notes.note}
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

/**
 * The sign becomes a word: -20 reads as 当前余 ¥20, and 20 as 当前欠 ¥20. Zero counts as owed.
 */
function debtText(balance: number): string {
  const amount = formatCurrencyCompact(Math.abs(balance))
  return balance < 0 ? `当前余 ${amount}` : `当前欠 ${amount}`
}

const styles = StyleSheet.create({
  note: { marginTop: Spacing.sm, color: Colors.text.secondary },
})
