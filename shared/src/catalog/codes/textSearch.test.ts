/*
 * Runs the LIKE patterns in real PostgreSQL and SQLite engines and compares the rows with what
 * matchesTextContains finds in the same names. The three must agree, or a filter would give
 * different results depending on where it runs. Reading codes and numbers out of free text is
 * checked at the end.
 */
import { PGlite } from '@electric-sql/pglite'
import Database from 'better-sqlite3'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import {
  extractAlphanumeric,
  extractNumbers,
  extractPrice,
  matchesTextContains,
  postgresLikeContainsPattern,
  sqliteLikeContainsPattern,
} from './textSearch'

/**
 * Some names are decoys: with an unescaped wildcard, 50% would also find "50 off", and a_b would
 * also find aXb.
 */
const names = ['Red Dress', '50%_off', '50 off', '红\\白', '红白', 'a_b', 'aXb']
const queries = ['dress ', '50%', 'A_b', '红\\', '红']

/**
 * The names are spliced in as SQL literals, so none may contain a single quote.
 */
const rowsOfNames = `(VALUES ${names.map((name) => `('${name}')`).join(',')}) AS given`
const namesWith = (query: string) => names.filter((name) => matchesTextContains(name, query))

describe('text filters', () => {
  let postgres: PGlite
  beforeAll(async () => {
    postgres = await PGlite.create()
  })
  afterAll(() => postgres.close())

  it('find in PostgreSQL what the contains test finds', async () => {
    // The pattern is lower-cased and LIKE heeds case in PostgreSQL, so the column has to be
    // lowered too.
    const sql = `SELECT column1 AS name FROM ${rowsOfNames} WHERE LOWER(column1) LIKE $1`
    for (const query of queries) {
      const found = await postgres.query<{ name: string }>(sql, [
        postgresLikeContainsPattern(query),
      ])
      expect(found.rows.map(({ name }) => name)).toEqual(namesWith(query))
    }
  })

  it('find it in SQLite, where a text with wildcards gets no pattern', () => {
    const sqlite = new Database(':memory:')
    const select = sqlite.prepare(`SELECT column1 FROM ${rowsOfNames} WHERE column1 LIKE ?`).pluck()
    for (const query of ['dress ', '红\\', '红']) {
      expect(select.all(sqliteLikeContainsPattern(query))).toEqual(namesWith(query))
    }
    sqlite.close()
    expect(['50%', 'A_b', ' '].map(sqliteLikeContainsPattern)).toEqual(Array(3).fill(undefined))
  })

  it('match nothing when they are blank', () => {
    // Every text contains the empty one, so a blank query needs its own check.
    expect(matchesTextContains('Red Dress', ' ')).toBe(false)
    expect(postgresLikeContainsPattern(' ')).toBeUndefined()
  })
})

it('codes and numbers are read out of free text, Chinese digits included', () => {
  expect(extractAlphanumeric('款号：k-一二3')).toBe('K123')
  expect(extractAlphanumeric('〇两壹玖')).toBe('0219')
  expect(extractAlphanumeric(undefined)).toBe('')
  // Digits from separate numbers run together: 3 and 12 give 312.
  expect(extractNumbers('共3件，每件12')).toBe('312')
  expect(extractPrice('单价12.5元，3件')).toBe('12.53')
})
