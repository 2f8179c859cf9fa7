import { describe, expect, it } from 'vitest'
import { validateSyncRecordDecimalBounds, validateSyncRecordFieldLengths } from './fieldLimits'

type Validator = typeof validateSyncRecordFieldLengths

function findings(validate: Validator, table: string, record: Readonly<Record<string, unknown>>) {
  const found: string[] = []
  validate(table, record, (_field, message) => found.push(message))
  return found
}

describe('what the server cannot store is named before the push', () => {
  it.each([
    ['customers', { name: '名'.repeat(500) }, []],
    [
      'customers',
      { name: '名'.repeat(501) },
      ['名称内容过长（当前 501 个字符，最多 500 个字符），请缩短后重试。'],
    ],
    [
      'users',
      { passwordHash: 'x'.repeat(256) },
      ['passwordHash内容过长（当前 256 个字符，最多 255 个字符），请缩短后重试。'],
    ],
    ['customers', { phone: 8_613_800_000_000_000_000_000 }, []],
    ['user_shops', { name: 'x'.repeat(9999) }, []],
  ])('length: %s %#', (table, record, messages) => {
    expect(findings(validateSyncRecordFieldLengths, table, record)).toEqual(messages)
  })

  it.each([
    ['stock_movements', { quantity: -12.5 }, 0],
    ['sales_order_details', { quantity: 1.2345 }, 0],
    ['sales_order_details', { quantity: 1.23456 }, 1],
    ['purchase_order_details', { quantity: 1.2345 }, 1],
    ['sales_orders', { finalAmount: 1e13, paidAmount: 0.001 }, 2],
    ['stock_movements', { total_cost: 0.001 }, 1],
    ['receipts', { amount: '' }, 0],
    ['receipts', { amount: null }, 0],
  ])('decimals: %s %o has %i faults', (table, record, count) => {
    expect(findings(validateSyncRecordDecimalBounds, table, record)).toHaveLength(count)
  })

  it('a text that is no number is said to be none', () => {
    expect(findings(validateSyncRecordDecimalBounds, 'receipts', { amount: 'abc' })).toEqual([
      '金额必须是有效数字',
    ])
  })
})
