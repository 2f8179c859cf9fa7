/*
 * Runs the generated SQL in real engines, SQLite in memory and PostgreSQL as PGlite, and compares
 * the cents with those of toCents. One list of amounts feeds both engines and the same query text
 * goes to both; the expression for SQLite alone is run only there.
 */
import { PGlite } from '@electric-sql/pglite'
import Database from 'better-sqlite3'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { toCents } from './cents'
import { sqliteRoundHalfUpCents, sqlRoundHalfUpCents, sqlSumUnitsFromCents } from './moneySql'

const amounts = [0, 0.125, -0.125, 1.005, 2.675, -2.675, 99.99, -0.004, 34567890.12]
/**
 * Both engines give this name to the first column of a VALUES list.
 */
const column = 'column1'
const selectCents = (cents: string) =>
  `SELECT ${cents} AS cents FROM (VALUES ${amounts.map((amount) => `(${amount})`).join(',')}) AS given`
const query = selectCents(sqlRoundHalfUpCents(column))

describe('cents in a query', () => {
  let postgres: PGlite
  beforeAll(async () => {
    postgres = await PGlite.create()
  })
  afterAll(() => postgres.close())

  it('are those of the functions in SQLite', () => {
    const sqlite = new Database(':memory:')
    for (const sql of [query, selectCents(sqliteRoundHalfUpCents(column))]) {
      expect(sqlite.prepare(sql).pluck().all()).toEqual(amounts.map(toCents))
    }
    // 101 and 102 make 203 cents; divided by 100.0 that is 2.03, where a division of whole numbers
    // would cut it to 2.
    const sum = `SELECT ${sqlSumUnitsFromCents('SUM(column1)')} FROM (VALUES (101), (102))`
    expect(sqlite.prepare(sum).pluck().get()).toBe(2.03)
    sqlite.close()
  })

  it('round halves up in PostgreSQL, whose columns are exact', async () => {
    const { rows } = await postgres.query<{ cents: number | string }>(query)
    // 1.005 is exactly half a cent there, and just below it as a double.
    const exact = amounts.map((amount) => (amount === 1.005 ? 101 : toCents(amount)))
    expect(rows.map((row) => Number(row.cents))).toEqual(exact)
  })
})
