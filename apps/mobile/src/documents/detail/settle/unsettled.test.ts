/*
 * Checks which documents the two projections offer and with what amounts. The row builders return
 * just the values under test, so a dropped document shows up as a missing entry.
 */
import { expect, it } from 'vitest'
import { projectUnsettledExchangeListItems, projectUnsettledOrderListItems } from './unsettled'

/**
 * Every case starts with 0.1 paid and differs only in what it overrides.
 */
const order = { billNo: '', status: 'confirmed', cancelledAt: null, paidAmount: 0.1 }

it('offers what is still to be paid, to the cent', () => {
  // In floating point 0.3 - 0.1 is slightly less than 0.2, so the expected 0.2 holds only with
  // rounding to the cent.
  const orders = [
    { ...order, billNo: 'open', finalAmount: 0.3 },
    { ...order, billNo: 'paid', finalAmount: 0.1 },
    { ...order, billNo: 'overpaid', finalAmount: 0 },
    { ...order, billNo: 'unread', finalAmount: null },
    { ...order, billNo: 'voided', finalAmount: 9, status: 'cancelled' },
    { ...order, billNo: 'came back', finalAmount: 9 },
  ]
  // An open amount of 0 must win over the 8.9 that the order's own figures would give.
  const openAmounts = new Map([['came back', 0]])
  expect(
    projectUnsettledOrderListItems(orders, openAmounts, ({ billNo }, { unpaidAmount }) => [
      billNo,
      unpaidAmount,
    ]),
  ).toEqual([['open', 0.2]])
})

it('offers no exchange after which the customer gets money', () => {
  const exchanges = [-20, 0, 5].map((netAmount) => ({ ...order, netAmount }))
  expect(
    projectUnsettledExchangeListItems(exchanges, undefined, (_, { finalAmount }) => finalAmount),
  ).toEqual([5])
})
