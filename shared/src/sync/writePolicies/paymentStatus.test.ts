/*
 * Runs a table of final and paid amounts through one assertion on the resulting payment status.
 */
import { expect, it } from 'vitest'
import { resolveOrderPaymentStatus } from './paymentStatus'

// Negative totals turn the comparison round: with -50 due, -20 is still above it and so partial,
// while -50 reaches it. A total of 0 is completed without any payment, since 0 >= 0.
it.each([
  { final: 100, paid: 0, status: 'confirmed', because: 'nothing is paid yet' },
  { final: 100, paid: 99.99, status: 'partial', because: 'a cent is missing' },
  { final: 0.3, paid: 0.1 + 0.2, status: 'completed', because: 'it is paid to the cent' },
  { final: 100, paid: 120, status: 'completed', because: 'it is overpaid' },
  { final: 0, paid: 0, status: 'completed', because: 'there is nothing to pay' },
  { final: -50, paid: 0, status: 'confirmed', because: 'the refund is still owed' },
  { final: -50, paid: -20, status: 'partial', because: 'a part of the refund is given' },
  { final: -50, paid: -50, status: 'completed', because: 'the refund is given' },
])('an order of $final with $paid paid is $status: $because', ({ final, paid, status }) => {
  expect(resolveOrderPaymentStatus(final, paid)).toBe(status)
})
