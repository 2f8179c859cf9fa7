import Database from 'better-sqlite3'
import fc from 'fast-check'
import { describe, expect, it } from 'vitest'
import { toDebtSnapshotDate, toDebtSnapshotNumber } from '../rowValues'
import {
  buildPartnerArBalanceCentsSql,
  calculateCustomerSettlementFromArFlows,
  calculatePartnerNetBalanceFromArFlows,
  calculatePartnerPeriod,
  calculateSupplierSettlementFromArFlows,
  partnerArBalanceFromCents,
  selectPartnerFlowRows,
  sumPositivePartnerBalances,
} from './partnerBalance'

const query = `SELECT partner_type AS "partnerType", ${buildPartnerArBalanceCentsSql('amount')} AS cents
  FROM flows WHERE NOT is_deleted GROUP BY partner_type`
const table =
  'CREATE TABLE flows (partner_type TEXT, amount DECIMAL(15,2), is_deleted BOOLEAN NOT NULL)'

const ledger = fc.sample(
  fc.record({
    partnerType: fc.constantFrom('customer', 'supplier'),
    amount: fc.integer({ min: -9_000_000_000, max: 9_000_000_000 }).map((cents) => cents / 100),
    isDeleted: fc.boolean(),
  }),
  500,
)
const flowsOf = (partnerType: string) => ledger.filter((flow) => flow.partnerType === partnerType)

interface BalanceRow {
  readonly partnerType: string
  readonly cents: number
}

describe('what partners owe', () => {
  it('is the same in the local database', () => {
    const sqlite = new Database(':memory:')
    sqlite.exec(table)
    const insert = sqlite.prepare('INSERT INTO flows VALUES (?, ?, ?)')
    for (const flow of ledger) insert.run(flow.partnerType, flow.amount, Number(flow.isDeleted))
    const balances = sqlite.prepare<[], BalanceRow>(query).all()
    sqlite.close()
    expect(balances).toHaveLength(2)
    for (const { partnerType, cents } of balances) {
      expect(partnerArBalanceFromCents(cents, partnerType)).toBe(
        calculatePartnerNetBalanceFromArFlows(flowsOf(partnerType), partnerType),
      )
    }
  })

  it('splits into what was billed and what was paid', () => {
    const flows = [{ amount: 100 }, { amount: -30 }, { amount: 0 }, { amount: 50, isDeleted: true }]
    expect(calculateCustomerSettlementFromArFlows(flows)).toEqual({
      totalReceivable: 100,
      totalReceived: 30,
      balance: 70,
    })
    const purchases = [{ amount: -100 }, { amount: 30 }]
    expect(calculateSupplierSettlementFromArFlows(purchases)).toEqual({
      totalPayable: 100,
      totalPaid: 30,
      balance: 70,
    })
    expect(sumPositivePartnerBalances([70, -20, 0, 0.1, 0.2])).toBe(70.3)
    expect(partnerArBalanceFromCents(0, 'supplier')).toBe(0)
  })
})

describe('a period of business', () => {
  const march = { start: new Date('2024-03-01'), end: new Date('2024-03-31') }
  const year = [
    { amount: '200', occurredAt: '2024-03-05', referenceType: 'opening_balance_correction' },
    { amount: 500, occurredAt: new Date('2024-02-10') },
    { amount: -100, occurredAt: Date.parse('2024-03-03') },
    { amount: 300, occurredAt: '2024-03-20T10:00:00Z' },
    { amount: 999, occurredAt: 'some day' },
  ]

  it('starts from the opening balance, whenever that was written', () => {
    const expected = {
      initialBalance: 200,
      openingBalance: 700,
      periodAccountIncrease: 300,
      periodAccountDecrease: 100,
      closingBalance: 900,
    }
    expect(calculatePartnerPeriod(year, 'customer', march)).toEqual(expected)
    const bought = year.map((flow) => ({ ...flow, amount: -Number(flow.amount) }))
    expect(calculatePartnerPeriod(bought, 'supplier', march)).toEqual(expected)
    expect(calculatePartnerPeriod(year, 'customer', {})).toMatchObject({
      openingBalance: 200,
      closingBalance: 900,
    })
  })

  it('refuses bounds that make no period', () => {
    const { start, end } = march
    const select = (bounds: object) => () =>
      selectPartnerFlowRows(year, { kind: 'period', ...bounds })
    expect(select({ start: end, end: start })).toThrow('Business period starts after its end')
    expect(select({ start: new Date(Number.NaN) })).toThrow('Invalid business date')
    expect(select({ start: null, end })).not.toThrow()
  })
})

describe('values of stored rows', () => {
  it.each([
    [' 12.5 ', 12.5],
    ['', 0],
    [undefined, 0],
    ['abc', 0],
    [Number.NaN, 0],
  ])('the number %o is %d', (value, number) => expect(toDebtSnapshotNumber(value)).toBe(number))

  it.each([
    [0, '1970-01-01T00:00:00.000Z'],
    ['2024-03-01', '2024-03-01T00:00:00.000Z'],
    ['2024-03-01 08:00:00.5+08', '2024-03-01T00:00:00.500Z'],
    ['7', undefined],
    [null, undefined],
  ])('the time %o is %s', (value, iso) => {
    expect(toDebtSnapshotDate(value)?.toISOString()).toBe(iso)
  })
})
