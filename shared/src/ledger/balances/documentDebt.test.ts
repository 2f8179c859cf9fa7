/*
 * Checks which money belongs to a sales or purchase document, what its slip is given to print, and
 * what the customer owed before and after. The debt tests share one list of flows and four
 * requests, and each expected figure is a sum over that list. A property test then adds voided
 * entries to the same list and expects the same debts. The last test covers a document with no
 * flow and one with flows at several times.
 */
import fc from 'fast-check'
import { describe, expect, it, vi } from 'vitest'
import { reversalOf } from '../effects/effectRules'
import {
  buildEmbeddedReceiptOpening,
  calculateDocumentDebt,
  EMBEDDED_FINANCIAL_SOURCE_RULES,
  embeddedReceiptSourceTable,
} from './documentDebt'

describe('money taken with a document', () => {
  it('is known by the types its receipts and payments carry', () => {
    // The spread puts the two table names before the types, and the comparison depends on order,
    // so reordering the rule's fields or types fails here too.
    expect(
      EMBEDDED_FINANCIAL_SOURCE_RULES.map(({ referenceTypes, ...tables }) => [
        ...Object.values(tables),
        ...referenceTypes,
      ]),
    ).toEqual([
      ['receipts', 'sales_orders', 'sales', 'sales_cancellation', 'sale'],
      ['receipts', 'sales_exchanges', 'sales_exchange_out', 'sales_exchange_out_cancel'],
      ['payments', 'purchase_orders', 'purchase', 'purchase_cancellation', 'purchase_order'],
    ])
  })

  it.each([
    [50, 'sales', 'sales_orders'],
    [50, 'sales_exchange_out', 'sales_exchanges'],
    [50, 'sales_cancellation', undefined],
    [0, 'sales', undefined],
    [50, 'manual_receipt', undefined],
    [50, undefined, undefined],
  ])('a receipt of %d for %s prints with %s', (amount, referenceType, table) => {
    expect(embeddedReceiptSourceTable(amount, referenceType)).toBe(table)
  })

  it('prints the document as it was written, for its own shop and customer', () => {
    const receipt = { referenceNo: 'EX-1', customerId: 'c', shopId: 's' }
    // Negative amounts mean that the shop gives money back. The net amount is a string here and is
    // expected as a number below.
    const created = {
      eventType: 'created',
      shopId: 's',
      customerId: 'c',
      billDate: '2024-03-01',
      netAmount: '-30.00',
      paidAmount: -30,
    }
    const source = { documentType: 'sales_exchange', billNo: 'EX-1' }
    // The balance is -30 less -30, so 0. The event has no creation time, so its bill date becomes
    // the cutoff.
    expect(buildEmbeddedReceiptOpening('sales_exchanges', receipt, [created])).toEqual({
      source: {
        ...source,
        opening: { billDate: '2024-03-01T00:00:00.000Z', amount: -30, balance: 0 },
      },
      debtRequest: {
        kind: 'sales_exchange',
        billNo: 'EX-1',
        fallbackCutoff: new Date('2024-03-01'),
        netAmount: -30,
        paidAmount: -30,
      },
    })
    // An event of another shop doesn't count as this document's creation, so neither an opening
    // nor a debt request is made.
    const foreign = { ...created, shopId: 'other' }
    expect(buildEmbeddedReceiptOpening('sales_exchanges', receipt, [foreign])).toEqual({ source })
    expect(
      buildEmbeddedReceiptOpening('sales_exchanges', { ...receipt, referenceNo: null }, [created]),
    ).toEqual({ source: { ...source, billNo: '' } })
  })
})

describe('the debt on a slip', () => {
  // Months count from 0, so 2 is March. Day 0 is thereby the last day of February, before all the
  // listed flows.
  const flow = (day: number, referenceNo: string, referenceType: string, amount: number) => ({
    occurredAt: new Date(2024, 2, day),
    referenceNo,
    referenceType,
    amount,
  })
  // The correction is written on day 9 but counts towards the debts of earlier days, as the
  // expected sums show.
  const flows = [
    flow(9, 'f1', 'opening_balance_correction', 200),
    flow(1, 'SO-1', 'sales', 100),
    flow(2, 'SO-2', 'sales', 500),
    flow(2, 'SO-2', 'sales', -150),
    flow(3, 'REC-1', 'manual_receipt', -80),
    flow(4, 'EX-1', 'sales_exchange_in', -60),
    flow(4, 'EX-1', 'sales_exchange_out', 20),
    flow(4, 'EX-1', 'sales_exchange_out', 30),
    flow(5, 'SO-3', 'sales', 1000),
  ]

  // The unpaid 350 is the sale of 500 less the 150 paid with it.
  const order = { kind: 'sales_order', billNo: 'SO-2', openingUnpaid: 350 } as const
  const receipt = { kind: 'receipt', billNo: 'RCT-REC-1', amount: 80 } as const
  // The net -40 less the -30 paid out leaves -10, the same as the exchange's flows: -60, 20 and
  // 30.
  const exchange = {
    kind: 'sales_exchange',
    billNo: 'EX-1',
    netAmount: -40,
    paidAmount: -30,
  } as const
  // This slip's number leads back to the exchange, so the exchange's flows count as its own.
  const refund = { kind: 'receipt', billNo: 'RCT-EX-1', amount: -30 } as const

  it('is what was owed before the order and what it left unpaid', () => {
    // Before day 2 there are the correction of 200 and the sale of 100, so 300; the order adds
    // 350.
    expect(calculateDocumentDebt(flows, order)).toEqual({ previousDebt: 300, totalDebt: 650 })
  })

  it('goes down by a receipt', () => {
    // The earlier 300 and the order's 350 make 650, from which the receipt takes 80.
    expect(calculateDocumentDebt(flows, receipt)).toEqual({ previousDebt: 650, totalDebt: 570 })
  })

  it('is the same on the slip of an exchange and on that of its refund', () => {
    expect(calculateDocumentDebt(flows, exchange)).toEqual({
      previousDebt: 570,
      currentBalance: -10,
      totalDebt: 560,
    })
    // Before the exchange 570 was owed. Its flows come to -10, and without the refund of 30 to
    // -40, so the slip starts from 530. Giving 30 back raises that to 560, where the exchange's
    // slip ends too.
    expect(calculateDocumentDebt(flows, refund)).toEqual({ previousDebt: 530, totalDebt: 560 })
  })

  it('is the same whatever else was written by mistake and voided, and whenever that was', () => {
    const day = fc.integer({ min: 0, max: 9 })
    const mistake = fc.record({
      type: fc.constantFrom('sales', 'sales_exchange_in', 'sales_exchange_out', 'manual_receipt'),
      amount: fc.integer(),
      writtenOn: day,
      voidedOn: day,
    })
    fc.assert(
      fc.property(fc.array(mistake), (mistakes) => {
        // Each mistake is a flow and its reversal under one number, with opposite amounts. Their
        // days are drawn separately, so a document's cutoff can fall between them, and the
        // reversal may even carry the earlier day.
        const undone = mistakes.flatMap(({ type, amount, writtenOn, voidedOn }, index) => [
          flow(writtenOn, `M-${index}`, type, amount),
          flow(voidedOn, `M-${index}`, reversalOf(type), -amount),
        ])
        for (const request of [order, receipt, exchange, refund]) {
          const debt = calculateDocumentDebt([...flows, ...undone], request)
          expect(debt).toEqual(calculateDocumentDebt(flows, request))
        }
      }),
    )
  })

  it('takes the time given when the document has no flow, and the first of several', () => {
    const onMissing = vi.fn()
    const onDuplicate = vi.fn()
    const request = {
      kind: 'sales_order',
      billNo: 'SO-9',
      openingUnpaid: 0,
      fallbackCutoff: new Date(2024, 2, 3),
    } as const
    // Without a flow for SO-9 the cutoff is day 3. The receipt of that same day is left out, or
    // the result would be 570.
    expect(calculateDocumentDebt(flows, request, { onMissing }).previousDebt).toBe(650)
    expect(onMissing).toHaveBeenCalledOnce()

    // The extra flow moves the order's time to day 1. The sale of SO-1 on that day no longer comes
    // before it, which leaves only the correction of 200.
    const twice = [...flows, flow(1, 'SO-2', 'sales', 1)]
    const second = { ...request, billNo: 'SO-2' }
    expect(calculateDocumentDebt(twice, second, { onDuplicate }).previousDebt).toBe(200)
    expect(onDuplicate).toHaveBeenCalledOnce()
  })
})
