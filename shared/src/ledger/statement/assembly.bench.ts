/*
 * Times how long it takes to assemble and summarise a customer's statement of 5000 events. The
 * input is built once, outside the timed part, and every run reads that same object. Each run also
 * checks its result, so data that gives another number of events throws instead of yielding a time
 * for different work. What comes back is one measurement: the median, with the slowest run in its
 * details.
 */
import type { Measurement } from '../../../../tools/bench'
import { buildCustomerPartnerStatementItems, type PartnerStatementInput } from './assembly'
import { summarizePartnerStatementItems } from './filters'

/**
 * Keep this a multiple of 10, so that the shares are whole: 2500 orders + 1500 later receipts +
 * 500 exchanges + 500 adjustments = 5000.
 */
const EVENTS = 5000
const RUNS = 30

/** A statement is assembled whenever a filter of its screen changes, so it may not be felt. */
export async function measure(): Promise<readonly Measurement[]> {
  const input = businessOfYears()
  const times = Array.from({ length: RUNS }, () => {
    const start = performance.now()
    const items = buildCustomerPartnerStatementItems(input)
    const { eventTypeBreakdown } = summarizePartnerStatementItems(items)
    const duration = performance.now() - start
    // Four types: orders, exchanges, receipts and adjustments. The clock has already stopped, so
    // the check costs no measured time.
    if (items.length !== EVENTS || eventTypeBreakdown.length !== 4) {
      throw new Error(`the statement has ${items.length} events`)
    }
    return duration
  })
  const slowest = Math.max(...times)
  // RUNS has to be even: index 15 of the 30 sorted times is the upper of the two middle ones,
  // while an odd count would give a fractional index and so NaN.
  const median = times.sort((a, b) => a - b)[RUNS / 2] ?? Number.NaN
  return [
    {
      what: `statement and summary of a partner with ${EVENTS} events, ms`,
      value: median,
      wanted: 100,
      details: `slowest of ${RUNS} runs ${slowest.toFixed(1)} ms`,
    },
  ]
}

/** Half orders, paid in part at the counter and later by a receipt; some exchanges and adjustments. */
function businessOfYears(): PartnerStatementInput {
  const orders = numbered(EVENTS / 2, 'SO')
  const receipts = numbered((EVENTS * 3) / 10, 'REC')
  // These 2500 must be dropped again, as each bears the number built from its own order; if they
  // stayed, there would be 7500 events.
  const embedded = orders.map(({ billNo, at }) => moneyRow(`RCT-${billNo}`, billNo, at))
  const linked = receipts.map(({ billNo, at }, index) =>
    moneyRow(`RCT-${billNo}`, orders[index]?.billNo ?? '', at),
  )
  return {
    salesOrders: orders.flatMap(versions),
    salesExchanges: numbered(EVENTS / 10, 'EX').flatMap(versions),
    receipts: [...embedded, ...linked],
    arFlows: numbered(EVENTS / 10, 'ADJ').map(({ billNo, at }) => ({
      id: billNo,
      referenceNo: billNo,
      referenceType: 'balance_adjust',
      occurredAt: at,
      amount: 5,
    })),
    settlementAllocationsBySource: Object.fromEntries(
      receipts.map(({ billNo }, index) => [billNo, { [orders[index]?.billNo ?? '']: 30 }]),
    ),
  }
}

interface Numbered {
  readonly billNo: string
  readonly at: number
}

function numbered(count: number, prefix: string): readonly Numbered[] {
  const noon = Date.UTC(2024, 0, 1, 4)
  return Array.from({ length: count }, (_, index) => ({
    billNo: `${prefix}-${index}`,
    at: noon + index * 3_600_000,
  }))
}

/** A document has a second header row once a later receipt has settled it. */
function versions({ billNo, at }: Numbered) {
  const created = {
    billNo,
    billDate: at,
    eventType: 'created',
    sequence: 1,
    isLatest: false,
    finalAmount: 88.5,
    netAmount: 20,
    paidAmount: 30,
    totalQuantity: 3,
    remark: '老客户',
  }
  return [
    created,
    { ...created, eventType: 'modified', sequence: 2, isLatest: true, paidAmount: 60 },
  ]
}

function moneyRow(billNo: string, referenceNo: string, at: number) {
  return { id: billNo, billNo, referenceNo, receiptDate: at, amount: 30, remark: '' }
}
