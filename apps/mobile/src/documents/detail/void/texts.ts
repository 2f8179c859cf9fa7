import { formatCurrencyCompact } from '@corvane/shared/money'
import type { LinkedReceiptCascade } from './cascade'
import type { LinkedReceiptItem } from './linkedReceipts'

export const NO_RECEIPT_VOID_PERMISSION = '您没有作废收款单的权限，收款单将保留'
export const RECEIPTS_BLOCKED_OFFLINE = '离线状态下不能作废收款单，收款单将保留'
export const COPY_FAILED_AFTER_VOID_MESSAGE =
  '单据已作废，但复制开单失败，请手动使用「复制开单」重试'

/** `count`: how many are voided with the sale; 0 when all of them stay. */
export function buildLinkedReceiptSectionTitle(count: number): string {
  if (count === 0) return '此单有以下关联收款单，收款单将保留。'
  return count > 1 ? '这些收款单将一起作废。' : '这个收款单将一起作废。'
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
