import { formatExpenseTypeLabel, formatPaymentMethodLabel } from '@corvane/shared/ledger'
import { recordsOf } from '../../../database/models'
import { findOptionalById } from '../../../database/queries/versionedRows'
import { expenseFormatter, paymentFormatter } from '../../../printing/formatters/money'
import { receiptFormatter } from '../../../printing/formatters/receipt'
import { type FinancialType, getFinancialHeroAmountPresentation } from '../kinds/financialAmount'
import type { FinancialDocument } from '../kinds/financialDocument'
import { receiptDetailPrintPrepare } from './receiptPayload'
import { headerToPrint } from './shownDocuments'
import { useShareDocument } from './useShareDocument'

const TEMPLATE_TYPES = { receipt: 'receipts', payment: 'payments', expense: 'expenses' } as const

/** A receipt also tells what the customer owed before and after it. */
export function useShareMoney(
  type: FinancialType,
  money: FinancialDocument | undefined,
  operatorName: string | undefined,
) {
  return useShareDocument({
    type: TEMPLATE_TYPES[type],
    shopId: money?.shopId ?? '',
    operatorName,
    prepareCommands: async (read, context, template) => {
      if (!money) return undefined
      if (type === 'receipt') {
        const receipt = await findOptionalById(recordsOf(read.database, 'receipts'), money.id)
        if (!receipt) return undefined
        return receiptFormatter(context, await receiptDetailPrintPrepare(read, receipt), template)
      }
      const { amount, partnerName, expenseType, paymentMethod } = money
      const options = {
        ...headerToPrint({ ...money, billDate: money.date }),
        amountLabel: getFinancialHeroAmountPresentation(type, amount).label,
        amount,
        paymentMethod: formatPaymentMethodLabel(paymentMethod),
        facts: [
          { label: type === 'payment' ? '供应商' : '收款方', value: partnerName ?? '' },
          { label: '费用类型', value: expenseType ? formatExpenseTypeLabel(expenseType) : '' },
        ].filter(({ value }) => value !== ''),
      }
      const format = type === 'payment' ? paymentFormatter : expenseFormatter
      return format(context, options, template)
    },
  })
}
