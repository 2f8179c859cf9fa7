/*
 * Shows a receipt, a payment or an expense on the shared detail page. The type picks the wording
 * and the table, one hook reads the document, and the documents it settled, the partner's state
 * and the operator's name are looked up from that result. Printing, sharing and voiding are
 * bundled by useDocumentActions, which supplies the buttons and the state of the void dialog. The
 * helpers at the end are plain functions that turn the document into header values.
 */
import {
  formatExpenseTypeLabel,
  formatPaymentMethodLabel,
  resolvePartnerDisplayName,
} from '@corvane/shared/ledger'
import { formatCurrencyCompact, safeAdd, safeSubtract } from '@corvane/shared/money'
import { DocumentDetailPage } from '../page/DocumentDetailPage'
import { DocumentHeaderCards } from '../page/DocumentHeaderCards'
import type { HeaderMetric } from '../page/metrics'
import { useShareMoney } from '../share/useShareMoney'
import { DocumentVoidDialog } from '../void/DocumentVoidDialog'
import { useDocumentVoidDialog } from '../void/useDocumentVoidDialog'
import {
  FINANCIAL_TABLES,
  type FinancialType,
  getFinancialHeroAmountPresentation,
} from './financialAmount'
import type { FinancialDocument, FinancialDocumentName } from './financialDocument'
import { SettledDocumentRow } from './SettledDocumentRow'
import type { SettledDocument } from './settledDocuments'
import { useDocumentActions } from './useDocumentActions'
import { useFinancialDocument, useSettledDocuments } from './useFinancialDocument'
import { useFinancialVoid } from './useFinancialVoid'
import { useOperatorName } from './useOperatorName'
import { useIsPartnerDeleted } from './usePartnerAvailability'

/**
 * Besides the type, the props carry whatever names the document; these are passed on to the
 * reading hook untouched.
 */
export type FinancialDocumentDetailViewProps = {
  readonly type: FinancialType
} & FinancialDocumentName

/**
 * For each type, nobody is the heading when the document names no partner, and rest labels the
 * money that settled no document. An expense has an empty rest label.
 */
const KINDS = {
  receipt: {
    nobody: resolvePartnerDisplayName('customer', null),
    rest: '抵欠款或预收',
  },
  payment: {
    nobody: resolvePartnerDisplayName('supplier', null),
    rest: '抵欠款或预付',
  },
  expense: { nobody: '费用', rest: '' },
} as const

export function FinancialDocumentDetailView({ type, ...name }: FinancialDocumentDetailViewProps) {
  const kind = KINDS[type]
  // document is undefined until it has been read, and the hooks below are called with that. They
  // cannot wait behind a condition, because hooks must run in the same order at each render.
  const { document, ...reading } = useFinancialDocument(type, name)
  const settled = useSettledDocuments(type, document)
  // Only a payment is looked up with 'payments'; receipts and expenses both pass 'receipts'.
  const partnerTable = type === 'payment' ? 'payments' : 'receipts'
  const partnerDeleted = useIsPartnerDeleted(partnerTable, document?.partnerId)
  const operatorName = useOperatorName(document)
  const { canVoid, voidDocument } = useFinancialVoid(type, document)
  const { print, share, ticketElement } = useShareMoney(type, document, operatorName)
  // No copy is passed and canCreate is fixed at false, so from here a money document can be
  // printed, shared and, with the right to do so, voided.
  const { headerAction, actions, voidDialog } = useDocumentActions({
    print,
    share,
    dialog: useDocumentVoidDialog(),
    table: FINANCIAL_TABLES[type],
    rights: { canCreate: false, canVoid },
    voidDocument,
  })
  // Built at each render but passed to the page only if something was settled, so no empty list
  // appears under its title.
  const sections = [
    {
      title: '结清单据',
      lines: settled.map((order) => <SettledDocumentRow key={order.billNo} order={order} />),
    },
  ]
  return (
    <DocumentDetailPage
      reading={reading}
      document={document}
      header={
        document && (
          <DocumentHeaderCards
            document={document}
            outcome={outcomeOf(type, document)}
            secondary={[]}
            extras={extrasOf(document, settled, kind.rest)}
            subject={subjectOf(document) || kind.nobody}
            partnerDeleted={partnerDeleted}
            billDate={document.date}
            operatorName={operatorName}
            headerAction={headerAction}
          />
        )
      }
      sections={settled.length > 0 ? sections : []}
      actions={actions}
    >
      <DocumentVoidDialog {...voidDialog} />
      {ticketElement}
    </DocumentDetailPage>
  )
}

/** Of an expense few note who was paid. */
function subjectOf({ partnerName, expenseType }: FinancialDocument): string {
  // A name of blanks counts as none. Then the type of an expense is used, and '' if that is
  // missing too, which makes the view fall back to the nobody text of its kind.
  return partnerName?.trim() || (expenseType ? formatExpenseTypeLabel(expenseType) : '')
}

/**
 * Renames text to value, the shape the header cards expect.
 */
function outcomeOf(type: FinancialType, { amount }: FinancialDocument): HeaderMetric {
  const { label, text: value, color } = getFinancialHeroAmountPresentation(type, amount)
  return { label, value, color }
}

function extrasOf(
  { amount, paymentMethod, expenseType, referenceType, cancelledAt }: FinancialDocument,
  settled: readonly SettledDocument[],
  restLabel: string,
): readonly HeaderMetric[] {
  // What is left after the settled documents: 500 received with 300 and 120 settled leaves 80. A
  // settled document without an amount counts as 0, so it makes the rest look larger, not smaller.
  const rest = safeSubtract(amount, safeAdd(...settled.map((order) => order.amount ?? 0)))
  // Three conditions must hold: the reference type starts with 'manual_', the document is not
  // cancelled, and something is left. A fully used amount gives 0 and shows no rest.
  const hasRest = referenceType?.startsWith('manual_') && !cancelledAt && rest > 0
  // The order of this list is the order of the metrics passed to the header. The payment method is
  // always there; the expense type and the rest come and go.
  return [
    ...(expenseType ? [{ label: '费用类型', value: formatExpenseTypeLabel(expenseType) }] : []),
    { label: '支付方式', value: formatPaymentMethodLabel(paymentMethod) },
    ...(hasRest ? [{ label: restLabel, value: formatCurrencyCompact(rest) }] : []),
  ]
}
