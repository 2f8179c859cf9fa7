/*
 * Runs the label formatters on stored words, on text already in Chinese and on values without a
 * label, and expects readable Chinese back each time.
 */
import { describe, expect, it } from 'vitest'
import {
  formatExpenseTypeLabel,
  formatPaymentMethodLabel,
  formatReferenceTypeLabel,
  formatStockMovementLabel,
} from './enums'

describe('a stored word', () => {
  it('reads as the shop says it', () => {
    expect(formatPaymentMethodLabel(' wechat ')).toBe('微信')
    expect(formatPaymentMethodLabel('balance')).toBe('余额')
    expect(formatExpenseTypeLabel('logistics')).toBe('物流费')
    expect(formatReferenceTypeLabel('expense')).toBe('日常支出')
    expect(formatStockMovementLabel('sale', 'sales')).toBe('销售出库')
    expect(formatStockMovementLabel('sale', 'sales_exchange_in_cancel')).toBe('退换货作废')
  })

  it('stays as it is when it was typed in Chinese', () => {
    expect(formatPaymentMethodLabel('现金')).toBe('现金')
  })

  it.each(['Cash', '  ', undefined, 'constructor'])(
    'that nobody knows is another one: %j',
    (word) => {
      // 'Cash' misses because the lookup minds upper and lower case, and 'constructor' because
      // inherited names don't count as keys.
      expect(formatPaymentMethodLabel(word)).toBe('其他')
      expect(formatStockMovementLabel(word)).toBe('库存变动')
    },
  )
})
