/*
 * Checks when a new document version is limited to a payment's fields, which frozen field it
 * changes first, and when two values written differently mean the same. The last question
 * underlies the second, so its cases cover blanks, decimals and dates.
 */
import { describe, expect, it } from 'vitest'
import {
  findPaymentAllocationFrozenFieldChange,
  paymentAllocationFieldsEquivalent,
  requiresPaymentAllocationFieldScope,
} from './paymentAllocation'

describe('a new version counts as a payment only', () => {
  const payment = { eventType: 'modified', paidAmount: 10 }
  const cashier = ['sales.final_payment']
  // The last column is false when the limit doesn't apply: the user may write the document anyway,
  // no paid amount is sent, the event isn't a modification, or the table has no frozen fields. A
  // paid amount of null counts as sent.
  it.each([
    ['sales_orders', payment, cashier, true],
    ['sales_orders', { event_type: 'modified', paid_amount: 10 }, cashier, true],
    ['sales_orders', { eventType: ' modified ', paidAmount: null }, cashier, true],
    ['sales_orders', { eventType: '', status: 'modified', paidAmount: 10 }, cashier, true],
    ['sales_orders', payment, ['sales.create'], false],
    ['sales_orders', payment, ['*'], false],
    ['sales_orders', { eventType: 'modified' }, cashier, false],
    ['sales_orders', { eventType: 'created', paidAmount: 10 }, cashier, false],
    ['sales_exchanges', payment, ['sales.create'], true],
    ['purchase_orders', payment, [], false],
  ])('%s %o by %j: %s', (table, record, permissions, isPayment) => {
    expect(requiresPaymentAllocationFieldScope({ table, record, permissions })).toBe(isPayment)
  })
})

it('a payment may change what is paid and nothing else', () => {
  // Stored names are in snake case and most changes in camel case, so both spellings must be
  // matched.
  const head = {
    final_amount: 100,
    bill_date: new Date('2026-03-01T08:00:00Z'),
    customer_name: 'Li',
    customer_id: null,
    paid_amount: 0,
  }
  const change = (incoming: Record<string, unknown>) =>
    findPaymentAllocationFrozenFieldChange({ table: 'sales_orders', incoming, head })

  expect(change({ paidAmount: 100, status: 'completed', remark: 'cash' })).toBeUndefined()
  expect(
    change({ finalAmount: '100.00', billDate: '2026-03-01T08:00:00Z', customerId: '' }),
  ).toBeUndefined()
  // Both fields change; customerName is reported because it stands earlier in the frozen list.
  expect(change({ finalAmount: 90, customerName: 'Wang' })).toBe('customerName')
  expect(change({ final_amount: 90 })).toBe('finalAmount')
  // Null is a sent value and would erase the name, unlike a field left out.
  expect(change({ customerName: null })).toBe('customerName')
})

it.each([
  ['abc', 'abc ', true],
  ['', null, true],
  [0, null, false],
  [true, 'true', false],
  [0.1 + 0.2, 0.3, true],
  ['0.30', 0.3, true],
  [{ toNumber: () => 12.5 }, '12.50', true],
  [1_772_352_000_000, '2026-03-01T08:00:00.000Z', true],
  [100, '100.01', false],
  [100, 'abc', false],
])('%o and %o mean the same: %s', (a, b, same) => {
  expect(paymentAllocationFieldsEquivalent(a, b)).toBe(same)
  // The order of the two values must not matter.
  expect(paymentAllocationFieldsEquivalent(b, a)).toBe(same)
})
