import { describe, expect, it } from 'vitest'
import {
  formatExpenseTypeLabel,
  formatPaymentMethodLabel,
  formatReferenceTypeLabel,
  formatStockMovementLabel,
} from './enums'

describe('labels of stored values', () => {
  it.each([
    [formatPaymentMethodLabel(' wechat '), '微信'],
    [formatPaymentMethodLabel('balance'), '余额'],
    [formatPaymentMethodLabel('Cash'), '其他'],
    [formatPaymentMethodLabel('现金'), '现金'],
    [formatPaymentMethodLabel('  '), '其他'],
    [formatPaymentMethodLabel(undefined), '其他'],
    [formatPaymentMethodLabel('constructor'), '其他'],
    [formatExpenseTypeLabel('logistics'), '物流费'],
    [formatReferenceTypeLabel('expense'), '日常支出'],
    [formatReferenceTypeLabel('opening_balance_correction'), '其他'],
    [formatStockMovementLabel('sale', 'sales_exchange_in_cancel'), '退换货作废'],
    [formatStockMovementLabel('sale', 'sales'), '销售出库'],
    [formatStockMovementLabel('adjust'), '库存变动'],
  ])('%s is %s', (label, expected) => expect(label).toBe(expected))
})
