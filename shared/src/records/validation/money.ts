/** What a receipt, a payment and an expense must be before they are written. */

import { expenseInputSchema, paymentInputSchema, receiptInputSchema } from '../inputs/money'
import {
  assertValidationResult,
  checkRecord,
  fieldOf,
  type PersistenceValidationResult,
} from './issues'

export function validateReceiptForPersistence<Receipt>(
  receipt: Receipt,
): PersistenceValidationResult<Receipt> {
  return checkRecord(receipt, receiptInputSchema, {
    ...moneyFields(receipt),
    customerId: fieldOf(receipt, 'customerId'),
    receiptDate: dateOf(receipt, 'receiptDate'),
  })
}

export function validatePaymentForPersistence<Payment>(
  payment: Payment,
): PersistenceValidationResult<Payment> {
  return checkRecord(payment, paymentInputSchema, {
    ...moneyFields(payment),
    supplierId: fieldOf(payment, 'supplierId'),
    paymentDate: dateOf(payment, 'paymentDate'),
  })
}

export function validateExpenseForPersistence<Expense>(
  expense: Expense,
): PersistenceValidationResult<Expense> {
  const fields = moneyFields(expense)
  return checkRecord(expense, expenseInputSchema, {
    ...fields,
    expenseType: fieldOf(expense, 'expenseType'),
    expenseDate: dateOf(expense, 'expenseDate'),
    remark: fields.remark ?? fieldOf(expense, 'description') ?? undefined,
  })
}

export const assertReceiptForPersistence = <Receipt>(receipt: Receipt) =>
  assertValidationResult(validateReceiptForPersistence(receipt))
export const assertPaymentForPersistence = <Payment>(payment: Payment) =>
  assertValidationResult(validatePaymentForPersistence(payment))
export const assertExpenseForPersistence = <Expense>(expense: Expense) =>
  assertValidationResult(validateExpenseForPersistence(expense))

function moneyFields(input: unknown) {
  return {
    shopId: fieldOf(input, 'shopId'),
    amount: fieldOf(input, 'amount'),
    paymentMethod: fieldOf(input, 'paymentMethod') ?? 'cash',
    remark: fieldOf(input, 'remark') ?? undefined,
  }
}

function dateOf(input: unknown, ownField: string): unknown {
  return fieldOf(input, 'billDate') ?? fieldOf(input, ownField) ?? new Date()
}
