/*
 * Turns money documents into print commands, for sharing or for a print right after writing. One
 * hook takes a document that is already loaded, the other takes a bill number and looks the
 * document up; both end in prepareMoney. There a receipt goes through its stored record and its
 * own payload, while the other types share one set of options and differ only in the formatter.
 */
import { formatExpenseTypeLabel, formatPaymentMethodLabel } from '@corvane/shared/ledger'
import { firstValueFrom } from 'rxjs'
import { recordsOf } from '../../../database/models'
import { findOptionalById } from '../../../database/queries/versionedRows'
import type { PrintableDocument } from '../../../printing/document'
import type { PrintContext } from '../../../printing/formatters/layout'
import { expenseFormatter, paymentFormatter } from '../../../printing/formatters/money'
import { receiptFormatter } from '../../../printing/formatters/receipt'
import type { PrintCommand } from '../../../printing/paper/commands'
import type { TemplateContent } from '../../../printing/paper/templates'
import type { PrintRead } from '../../../printing/prepare/printRead'
import { useAppSession } from '../../../services/session/useAppSession'
import {
  FINANCIAL_TABLES,
  type FinancialType,
  getFinancialHeroAmountPresentation,
} from '../kinds/financialAmount'
import { type FinancialDocument, observeFinancialDocument } from '../kinds/financialDocument'
import { receiptDetailPrintPrepare } from './receiptPayload'
import { headerToPrint } from './shownDocuments'
import { useShareDocument } from './useShareDocument'

/** A receipt also tells what the customer owed before and after it. */
export function useShareMoney(
  type: FinancialType,
  money: FinancialDocument | undefined,
  operatorName: string | undefined,
) {
  return useShareDocument({
    type: FINANCIAL_TABLES[type],
    shopId: money?.shopId ?? '',
    operatorName,
    // Uses the money of the last render, though a receipt is looked up again by id in
    // prepareMoney. Undefined money gives undefined commands, which useShareDocument answers with
    // an alert.
    prepareCommands: async (read, context, template) =>
      money && prepareMoney(read, { type, money }, context, template),
  })
}

/** Money that has just been written. */
export function usePrintableMoney(
  type: FinancialType,
  billNo: string | undefined,
): PrintableDocument {
  const { tenantId, shopId, user } = useAppSession()
  return {
    type: FINANCIAL_TABLES[type],
    shopId,
    operatorName: user?.name,
    // The lookup waits until commands are asked for, so the hook can be called on each render
    // before there is a bill number.
    prepareCommands: async (read, context, template) => {
      if (!billNo) return undefined
      // The query is an observable. firstValueFrom takes its first value and unsubscribes, which
      // makes a single read of it, and rejects if the stream completes without a value.
      const written = observeFinancialDocument(read.database, tenantId, type, { billNo })
      const money = await firstValueFrom(written)
      return money && prepareMoney(read, { type, money }, context, template)
    },
  }
}

async function prepareMoney(
  read: PrintRead,
  { type, money }: { readonly type: FinancialType; readonly money: FinancialDocument },
  context: PrintContext,
  template: TemplateContent | undefined,
): Promise<readonly PrintCommand[] | undefined> {
  // The receipt payload is built from the stored record and not from the money passed in, so a
  // record that can't be found means nothing to print.
  if (type === 'receipt') {
    const receipt = await findOptionalById(recordsOf(read.database, 'receipts'), money.id)
    if (!receipt) return undefined
    return receiptFormatter(context, await receiptDetailPrintPrepare(read, receipt), template)
  }
  const { amount, partnerName, expenseType, paymentMethod } = money
  // ShownHeader calls its date billDate, so the date is passed under that name. Facts with an
  // empty value are dropped: an expense with a type but no partner keeps the single fact 费用类型.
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
  // Receipts have returned above. Whatever isn't a payment gets the expense layout, so a further
  // FinancialType would print as an expense until it has a branch here.
  const format = type === 'payment' ? paymentFormatter : expenseFormatter
  return format(context, options, template)
}
