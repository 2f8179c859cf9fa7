import { formatCurrencyCompact } from '@corvane/shared/money'
import { formatDate } from '../../../ui/dates'
import type { LinkedReceiptCascade } from './cascade'
import type { LinkedReceiptItem } from './linkedReceipts'

export const NO_RECEIPT_VOID_PERMISSION = '您没有作废收款单的权限，收款单将保留'
export const RECEIPTS_BLOCKED_OFFLINE = '离线状态下不能作废收款单，收款单将保留'

/** What the new document doesn't take over: money that goes over the counter is always named by somebody. */
export interface VoidedMoney {
  readonly discountAmount: number
  /** Below 0 when the shop has paid a customer back. */
  readonly paidAmount: number
  readonly billDate: Date
  readonly paidWord: '实收' | '实付'
  /** Pays in full, so that the new document knows the amount by itself. */
  readonly isWalkIn?: boolean | undefined
}

export function moneyToNameAgain(
  document: Pick<VoidedMoney, 'discountAmount' | 'billDate'> | undefined,
  {
    embeddedAmount = 0,
    ...partner
  }: Pick<VoidedMoney, 'paidWord' | 'isWalkIn'> & {
    /** Paid with the document itself. What came later has its own day, and counts there. Not named until it is known. */
    readonly embeddedAmount: number | undefined
  },
): VoidedMoney | undefined {
  if (!document) return undefined
  const { discountAmount, billDate } = document
  return { discountAmount, paidAmount: embeddedAmount, billDate, ...partner }
}

export function describeReopening(money: VoidedMoney | undefined, now = new Date()): string {
  const { discountAmount = 0, paidAmount = 0, paidWord, isWalkIn, billDate = now } = money ?? {}
  const day = formatDate(billDate)
  const paid = `${paidAmount < 0 ? '实退' : paidWord} ${formatCurrencyCompact(Math.abs(paidAmount))}`
  const missing = [
    ...(discountAmount > 0 ? [`优惠 ${formatCurrencyCompact(discountAmount)}`] : []),
    ...(paidAmount === 0 ? [] : [isWalkIn ? '支付方式' : `${paid}和支付方式`]),
    ...(day === formatDate(now) ? [] : [`日期 ${day}`]),
  ]
  const opens = '随后打开一张商品相同的新单。'
  return missing.length === 0 ? opens : `${opens}需要重新填写：${missing.join('、')}。`
}

/** `count`: how many are voided with the sale; 0 when all of them stay. */
export function buildLinkedReceiptSectionTitle(count: number): string {
  if (count === 0) return '此单有以下关联收款单，收款单将保留。'
  return count > 1 ? '这些收款单将一起作废。' : '这个收款单将一起作废。'
}

/** The money of a receipt that is voided so that its sale can be written anew. */
export function describeReceivingAgain(receiptDate: Date, now = new Date()): string {
  const day = formatDate(receiptDate)
  return `新单开好后请重新收款${day === formatDate(now) ? '' : `，日期 ${day}`}。`
}

export function buildLinkedReceiptMultiExplanation(): string {
  return '作废销售单后，此收款单仍然生效。如需作废，请单独作废收款单。'
}

export function buildLinkedReceiptAmountLabel({ receiptAmount }: LinkedReceiptItem): string {
  return formatCurrencyCompact(receiptAmount)
}

export function buildSalesOrderVoidSuccessMessage({
  voidedReceiptItems,
  failedReceiptItems,
}: Pick<LinkedReceiptCascade, 'voidedReceiptItems' | 'failedReceiptItems'>): string {
  return [
    '销售单已作废。',
    ...voidedReceiptItems.map(({ sourceBillNo }) => `收款单 ${sourceBillNo} 已作废。`),
    ...failedReceiptItems.map(
      ({ sourceBillNo }) => `收款单 ${sourceBillNo} 作废失败，请单独作废。`,
    ),
  ].join('\n')
}
