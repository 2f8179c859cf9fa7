/*
 * Runs the generated SQL conditions in an in-memory SQLite database, so the tests cover what the
 * engine computes and not just the text. Header and line sums become one-row subqueries under the
 * aliases the conditions expect, and a result of 1 means that the document is rejected.
 */
import Database from 'better-sqlite3'
import { describe, expect, it } from 'vitest'
import { reportSqlDocumentValidation, reportSqlHeaderNetCents } from './sql'

const { orderInvalid, exchangeInvalid } = reportSqlDocumentValidation()
const ONE = { amount: 100, gross: 10000, positiveGross: 10000, invalid: 0 }
/**
 * What a left join yields for an order without lines. The conditions read these nulls as 0, so
 * such an order passes only if its amounts are 0 as well.
 */
const NONE = { gross: null, positiveGross: null, invalid: null }

describe('the sales overview trusts', () => {
  // Headers are in yuan and line sums in cents. Both sides are compared in whole cents, so 10.125
  // rounds half up to 1013 and matches its lines.
  it.each([
    ['an order that agrees with its lines', [100, 10, 90], ONE, true],
    ['a final amount one cent off', [100, 10, 90.01], ONE, false],
    ['a total that rounds to its lines', [10.125, 0, 10.125], { ...ONE, gross: 1013 }, true],
    ['an order without lines or amount', [0, 0, 0], NONE, true],
    ['an order that lost its lines', [0.01, 0, 0.01], NONE, false],
    ['a discount larger than the goods', [100, 110, -10], ONE, false],
    ['a surcharge', [100, -10, 110], ONE, false],
    ['a missing discount', [100, null, 100], ONE, false],
    ['a line that was stored twice', [100, 0, 100], { ...ONE, invalid: 1 }, false],
  ])('%s: %j', (_, [total, discount, final], lines, isTrusted) => {
    const headers = { total_amount: total, discount_amount: discount, final_amount: final }
    expect(isInvalid(orderInvalid, { h: headers, d: lines })).toBe(!isTrusted)
  })

  // An exchange has no upper limit on its discount, unlike an order: 200 - 50 - 250 = -100 is
  // accepted. The last case fails because 200 - 50 leaves 150, not 200.
  it.each([
    ['an exchange that agrees with its lines', [200, 50, 20, 130], 5000, true],
    ['a discount that the returned goods bear', [200, 50, 250, -100], 5000, true],
    ['a discount that nothing can bear', [200, 0, 250, -50], 0, true],
    ['a net amount that forgets the returned goods', [200, 50, 0, 200], 5000, false],
  ])('%s: %j', (_, [out, back, discount, net], returned, isTrusted) => {
    const headers = {
      out_total_amount: out,
      return_total_amount: back,
      discount_amount: discount,
      net_amount: net,
    }
    const o = { gross: 20000, invalid: 0 }
    const r = { gross: returned, positiveGross: returned, invalid: 0 }
    expect(isInvalid(exchangeInvalid, { h: headers, o, r })).toBe(!isTrusted)
  })

  it('the net amount of each kind of document', () => {
    const h = { final_amount: 90.5, net_amount: -3.2 }
    expect(evaluate(reportSqlHeaderNetCents('order'), { h })).toBe(9050)
    expect(evaluate(reportSqlHeaderNetCents('exchange'), { h })).toBe(-320)
  })
})

type Rows = Readonly<Record<string, Readonly<Record<string, number | null | undefined>>>>

function isInvalid(condition: string, rows: Rows): boolean {
  // SQLite has no separate boolean type and returns 1 for a true condition. A null result would
  // count as valid here.
  return evaluate(condition, rows) === 1
}

function evaluate(expression: string, rows: Rows): unknown {
  const tables = Object.entries(rows).map(([alias, row]) => {
    // Values are written into the SQL as literals, and a missing one becomes NULL, so the `IS
    // NULL` checks can be exercised.
    const columns = Object.entries(row).map(([column, value]) => `${value ?? null} AS ${column}`)
    return `(SELECT ${columns.join(', ')}) AS ${alias}`
  })
  const database = new Database(':memory:')
  const value = database
    .prepare(`SELECT ${expression} FROM ${tables.join(', ')}`)
    .pluck()
    .get()
  database.close()
  return value
}
