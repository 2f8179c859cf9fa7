import { HIDDEN_AMOUNT } from '@corvane/shared/records'
import { usePermission } from '../../services/rights/rights'

/**
 * What goods were bought for is not for everybody. What is owed and paid stays in sight: who settles accounts needs
 * it.
 */
export function useHidesPurchaseAmounts(): boolean {
  return !usePermission('sensitive.price.purchase')
}

export function isPurchaseEvent(eventType: string): boolean {
  return eventType === 'purchase_order' || eventType === 'purchase_return'
}

/** "待付 ¥120" without the figure. */
export function hideAmounts(text: string): string {
  return text.replaceAll(/¥[\d.,]+/g, HIDDEN_AMOUNT)
}
