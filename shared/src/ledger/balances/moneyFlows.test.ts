/*
 * Checks that money flows get their sign from their direction, and that validation refuses a sign
 * that contradicts the flow's type. Customer and supplier flows are named by partner and sign, and
 * a voided wallet flow becomes an adjustment. The refusals cover both wallet and partner flows.
 */
import { describe, expect, it } from 'vitest'
import {
  MoneyDirection,
  MoneyFlowBuilder,
  resolveArFlowType,
  resolveReversibleWalletFlow,
  validateArFlowSign,
} from './moneyFlows'

describe('signs of money flows', () => {
  it('follow the direction of the money, not the sign that was typed', () => {
    expect(MoneyDirection.CustomerReceipt(-100)).toBe(-100)
    expect(MoneyDirection.CustomerReceipt(100, 'cancel')).toBe(100)
    expect(MoneyDirection.SupplierPayable(30.5)).toBe(-30.5)
    // `toBe` tells 0 from -0, so negating a zero amount must not leave a negative zero.
    expect(MoneyDirection.WalletConsume(0)).toBe(0)
    expect(MoneyDirection.CustomerReceivable(0, 'cancel')).toBe(0)
  })

  // Zero has no direction, so each partner has a set name for it: receivable for a customer,
  // payment for a supplier.
  it.each([
    ['customer', 0, 'receivable'],
    ['customer', -1, 'receipt'],
    ['supplier', 0, 'payment'],
    ['supplier', -5, 'payable'],
  ] as const)('name a %s flow of %d a %s', (partnerType, amount, flowType) => {
    expect(resolveArFlowType(partnerType, amount)).toBe(flowType)
    expect(() => validateArFlowSign(partnerType, flowType, amount)).not.toThrow()
  })

  it('turn a voided wallet flow into an adjustment the other way', () => {
    expect(resolveReversibleWalletFlow('deposit', 'cancel', 50)).toEqual({
      flowType: 'adjust',
      amount: -50,
    })
    expect(resolveReversibleWalletFlow('consume', 'cancel', -20)).toEqual({
      flowType: 'adjust',
      amount: 20,
    })
    expect(resolveReversibleWalletFlow('refund_in', undefined, -8)).toEqual({
      flowType: 'refund_in',
      amount: 8,
    })
  })

  it('refuse a flow that would move the balance the wrong way', () => {
    expect(() => MoneyFlowBuilder.buildWalletFlow({ flowType: 'consume', amount: 10 })).toThrow(
      'Wallet consume amount must be negative (balance decrease)',
    )
    expect(() => MoneyFlowBuilder.buildWalletFlow({ flowType: 'deposit', amount: -10 })).toThrow(
      'Wallet deposit amount must be positive (balance increase)',
    )
    expect(() => validateArFlowSign('customer', 'receivable', -1, 'sales')).toThrow()
    expect(() => validateArFlowSign('customer', 'payable', -1, 'sales')).toThrow()
    // The same negative receivable that is refused for a sale is accepted for its cancellation,
    // which takes the debt back.
    expect(() =>
      validateArFlowSign('customer', 'receivable', -1, 'sales_cancellation'),
    ).not.toThrow()
    expect(() => validateArFlowSign('supplier', 'adjust', -1)).not.toThrow()
  })
})
