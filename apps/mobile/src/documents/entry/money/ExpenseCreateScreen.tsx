import {
  EXPENSE_TYPE_LABELS,
  EXPENSE_TYPE_PICKER_VALUES,
  type ExpenseType,
  type PaymentMethod,
} from '@corvane/shared/ledger'
import { formatCurrencyCompact, readTypedNumber } from '@corvane/shared/money'
import { useExpenseHandoffStore } from '../../../handoff/stores'
import { useDocumentScreen } from '../../../handoff/useDocumentScreen'
import { useExpenseActions } from '../../../screenData/actions/useMoneyActions'
import type { FormCheck } from '../../../screenData/form/documentForm'
import { useDocumentForm } from '../../../screenData/form/useDocumentForm'
import { useDocumentSubmit } from '../../../screenData/form/useDocumentSubmit'
import { useErrorHandler } from '../../../services/errors/useErrorHandler'
import { useAppSession } from '../../../services/session/useAppSession'
import { showToast } from '../../../services/toastStore'
import { AppText } from '../../../ui/AppText'
import { PillChips } from '../../../ui/choices/PillChips'
import { DetailCard } from '../../../ui/detail/DetailCard'
import { FormTextField } from '../../../ui/dialogs/fields'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { useUnsavedChanges } from '../../../ui/navigation/useUnsavedChanges'
import { Colors } from '../../../ui/tokens'
import { USUAL_PAYMENT_METHOD } from '../frame/formFields'
import { MoneyFormPage } from './MoneyFormPage'
import { checkAmount } from './settlingForm'

interface ExpenseValues {
  readonly amount: string
  readonly expenseType: ExpenseType | undefined
  readonly payee: string
  readonly method: PaymentMethod
  readonly remark: string
  readonly day: Date | undefined
}

const EMPTY: ExpenseValues = {
  amount: '',
  expenseType: undefined,
  payee: '',
  method: USUAL_PAYMENT_METHOD,
  remark: '',
  day: undefined,
}

const TYPES = EXPENSE_TYPE_PICKER_VALUES.map((value) => ({
  value,
  label: EXPENSE_TYPE_LABELS[value],
}))

/** What the shop spends on itself. */
export function ExpenseCreateScreen() {
  const navigation = useMainNavigation()
  const { tenantId, shopId, userId: operatedBy } = useAppSession()
  const { createExpense } = useExpenseActions()
  const { handleErrorWithTitle } = useErrorHandler()
  const form = useDocumentForm({ initial: EMPTY, validate: checkExpense })
  const { values, errors, setField } = form
  const { amount, expenseType, payee, method, remark, day } = values
  const handoffs = useExpenseHandoffStore()
  useDocumentScreen({
    form,
    handoff: {
      queueLength: handoffs.queue.length,
      target: 'ExpenseCreate',
      consume: handoffs.consumeAll,
      apply: ({ mode, amount: asked, expenseType: type, payee: to = '', remark: note = '' }) => ({
        mode,
        patch: {
          amount: asked === undefined ? '' : String(asked),
          expenseType: EXPENSE_TYPE_PICKER_VALUES.find((known) => known === type),
          payee: to,
          remark: note,
        },
      }),
    },
  })
  const allowLeaving = useUnsavedChanges(form.dirty.size > 0)
  const { pending, run } = useDocumentSubmit(form, { label: 'Create expense', holdOnSuccess: true })
  const submit = async () => {
    if (!form.validateNow() || !expenseType) return
    const money = readTypedNumber(amount) ?? 0
    try {
      const outcome = await run(() =>
        createExpense({
          tenantId,
          shopId,
          operatedBy,
          expenseType,
          amount: money,
          paymentMethod: method,
          payee: payee.trim(),
          description: remark,
          billDate: day,
        }),
      )
      if (outcome.status !== 'committed') return
      const spent = `${EXPENSE_TYPE_LABELS[expenseType]} ${formatCurrencyCompact(money)}`
      showToast(`已记录 ${spent}`)
      allowLeaving()
      navigation.goBack()
    } catch (error) {
      handleErrorWithTitle(error, '费用未保存', 'Create expense')
    }
  }
  return (
    <MoneyFormPage
      amount={{
        label: '支出金额',
        value: amount,
        error: errors.amount,
        onChangeText: (text) => setField('amount', text),
      }}
      method={method}
      onMethodChange={(chosen) => setField('method', chosen)}
      remark={remark}
      onRemarkChange={(text) => setField('remark', text)}
      day={day}
      onDayChange={(chosen) => setField('day', chosen)}
      remarkInputId="expense-remark"
      confirm={{ label: '保存费用', onPress: () => void submit(), loading: pending }}
    >
      <DetailCard title="费用类型">
        <PillChips
          options={TYPES}
          value={expenseType}
          onChange={(type) => setField('expenseType', type)}
        />
        {errors.expenseType && (
          <AppText
            role="label"
            accessibilityLiveRegion="polite"
            style={{ color: Colors.error.main }}
          >
            {errors.expenseType}
          </AppText>
        )}
      </DetailCard>
      <DetailCard>
        <FormTextField
          label="收款方"
          value={payee}
          onChangeText={(text) => setField('payee', text)}
        />
      </DetailCard>
    </MoneyFormPage>
  )
}

function checkExpense({ amount, expenseType }: ExpenseValues): FormCheck {
  const issues = [
    ...checkAmount(amount),
    ...(expenseType ? [] : [{ path: ['expenseType'], message: '请选择费用类型' }]),
  ]
  return issues.length === 0 ? { ok: true } : { ok: false, issues }
}
