/*
 * Holds the rule in memory and its SQL form to one table of documents, so that both must give the
 * same cents. Each case states its discount and lines, from which the net amount is derived. The
 * first test runs the cases one by one in memory; the second puts them all into a single query and
 * runs it in SQLite and in PostgreSQL.
 */
import { PGlite } from '@electric-sql/pglite'
import Database from 'better-sqlite3'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { asCents, sumCents } from '../../money/cents'
import { shareNetAmount, sqlNetShares } from './discountShares'

interface Case {
  /**
   * Below 0 it is a surcharge, which raises the shares.
   */
  readonly discount: number
  readonly sold?: readonly number[]
  readonly back?: readonly number[]
  /** Of the goods sold, then of those that came back. */
  readonly shares: readonly number[]
}

/**
 * With a discount of 600 each line is due 1.5 cents. The running totals round to 2, 3, 5, 6 and so
 * on, which leaves shares of 1 and 2 in turn. Rounding each line by itself would take 2 from every
 * one, 800 in all.
 */
const many = Array.from({ length: 400 }, () => 3)

/** In cents. */
const CASES: Readonly<Record<string, Case>> = {
  'nothing to share': { discount: 0, sold: [100, 50], shares: [100, 50] },
  'a single line': { discount: 1, sold: [24824], shares: [24823] },
  'a cent for three': { discount: 1, sold: [1000, 1000, 1000], shares: [1000, 999, 1000] },
  // 11 * (15 / 22) is less than 11 * 15 / 22 in binary fractions.
  'exactly half a cent': { discount: 11, sold: [15, 7], shares: [7, 4] },
  'gifts and credit lines': {
    discount: 1000,
    sold: [6000, 0, -1000, 4000],
    shares: [5400, 0, -1000, 3600],
  },
  'goods for nothing': { discount: 150, sold: [50, 100], shares: [0, 0] },
  'more than the goods cost': { discount: 200, sold: [50, 100], shares: [-17, -33] },
  'gifts alone': { discount: 9, sold: [0, 0], shares: [-5, -4] },
  'a surcharge': { discount: -10, sold: [100, 100], shares: [105, 105] },
  'an exchange': { discount: 20, sold: [200], back: [50, 50], shares: [180, -50, -50] },
  'more than was handed out': { discount: 250, sold: [200], back: [50], shares: [0, -100] },
  'more than was handed out, for gifts that came back': {
    discount: 250,
    sold: [200],
    back: [0],
    shares: [-50, 0],
  },
  'goods that only came back': { discount: 10, back: [30, 60], shares: [-33, -67] },
  'hundreds of lines': {
    discount: 600,
    sold: many,
    shares: many.map((_, index) => (index % 2 === 0 ? 1 : 2)),
  },
}

/**
 * The rule is given the net amount and finds the discount again itself, so the cases have to be
 * turned round first.
 */
const netOf = ({ discount, sold = [], back = [] }: Case) =>
  asCents(sumCents(sold.map(asCents)) - sumCents(back.map(asCents)) - discount)

let postgres: PGlite
beforeAll(async () => {
  postgres = await PGlite.create()
})
afterAll(() => postgres.close())

test.each(Object.entries(CASES))('%s', (_, document) => {
  const { sold = [], back = [], shares } = document
  const lines = { delivered: sold.map(asCents), returned: back.map(asCents) }
  const { delivered, returned } = shareNetAmount(netOf(document), lines)
  expect([...delivered, ...returned]).toEqual(shares)
  // Checks the table itself: expected shares that miss the net amount would be a mistake in the
  // case.
  expect(sumCents(shares.map(asCents))).toBe(netOf(document))
})

test('databases share as the rule does', async () => {
  // The position of a case serves as its bill, which keeps the documents apart within one query.
  const rows = Object.values(CASES).flatMap((document, bill) => {
    const { sold = [], back = [] } = document
    const lines = (amounts: readonly number[], returned: number) =>
      amounts.map((cents, place) => [bill, returned, place, 0, cents, netOf(document)])
    // Goods taken back are put first on purpose or not, the result may not depend on it: the query
    // sorts for itself.
    return [...lines(back, 1), ...lines(sold, 0)]
  })
  // Both databases name the columns of a VALUES list column1, column2 and so on, so one text
  // serves both.
  const lines = `SELECT column1 AS bill, column2 AS returned, column3 AS place, column4 AS line,
      column5 AS cents, column6 AS netCents
    FROM (VALUES ${rows.map((row) => `(${row})`).join(', ')}) AS given`
  // Goods sold (0) sort before those that came back (1), as each case lists its shares.
  const sql = `SELECT share FROM (${sqlNetShares(lines)}) shared ORDER BY bill, returned, place`
  const expected = Object.values(CASES).flatMap(({ shares }) => shares)

  const sqlite = new Database(':memory:')
  expect(sqlite.prepare(sql).pluck().all()).toEqual(expected)
  sqlite.close()
  const { rows: found } = await postgres.query<{ share: number | string }>(sql)
  // A share may arrive as text here, depending on its SQL type, so it is made a number before
  // comparing.
  expect(found.map(({ share }) => Number(share))).toEqual(expected)
})
