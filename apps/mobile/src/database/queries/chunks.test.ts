/*
 * Checks the readers that split a long list of values into chunks, and the helpers around them
 * that guard clauses, merge rows and run work in turn. The database is filled once and shared by
 * the tests that read it. The guards on clauses and the merge are also tried on plain values,
 * without any query.
 */
import { Q } from '@nozbe/watermelondb'
import { beforeAll, describe, expect, test } from 'vitest'
import { openTestDatabase, storeRows } from '../testDatabase'
import { assertOneOfAritySafe, maxOneOfArityInClauses } from './chunkClauses'
import {
  fetchByTenantAndFieldChunks,
  fetchColorsByIds,
  fetchInFieldChunks,
  fetchSuppliersByIds,
  fieldChunkConditions,
  forEachChunk,
  mergeRecordsByKey,
} from './chunks'

const IDS = Array.from({ length: 450 }, (_, index) => `id-${index}`)

let shop: Awaited<ReturnType<typeof openTestDatabase>>
beforeAll(async () => {
  shop = await openTestDatabase()
  // Customers are stored back to front, so rows that merely came in storage order would fail the
  // check on the order of chunks below.
  await storeRows(shop, {
    customers: [
      ...IDS.map((id) => ({ id, tenant_id: 'a' })),
      { id: 'elsewhere', tenant_id: 'b' },
    ].reverse(),
    colors: [
      { id: 'red', tenant_id: 'a' },
      { id: 'gone', tenant_id: 'a', is_deleted: true },
    ],
    suppliers: [{ id: 'gone', tenant_id: 'a', is_deleted: true }],
  })
})

describe('rows by a long list of values', () => {
  test('come from queries of 200 values each, in the order of the chunks', async () => {
    const conditions = fieldChunkConditions('id', ['', ...IDS, null, 'id-0', undefined])
    // Of 454 values the empty ones and the second 'id-0' drop out, which leaves 450: two full
    // chunks and one of 50.
    expect(conditions.map((condition) => maxOneOfArityInClauses([condition]))).toEqual([
      200, 200, 50,
    ])
    const customers = await fetchInFieldChunks(shop, 'customers', 'id', [...IDS, 'id-0'])
    const chunkOf = (id: string) => Math.floor(IDS.indexOf(id) / 200)
    const chunks = customers.map(({ id }) => chunkOf(id))
    // Only the order of chunks is promised, so rows are compared by chunk number and not by id.
    // The numbers are 0 to 2, which the default sort by text puts in the right order.
    expect(chunks).toEqual([...chunks].sort())
    expect(customers).toHaveLength(450)
  })

  test('belong to the tenant, deleted colours and suppliers among them', async () => {
    const ids = ['id-1', 'elsewhere']
    const customers = await fetchByTenantAndFieldChunks(shop, 'customers', 'a', 'id', ids)
    expect(customers.map(({ id }) => id)).toEqual(['id-1'])
    const goods = ['red', 'gone']
    const colors = await fetchColorsByIds(shop, 'a', goods)
    expect(colors.map(({ id }) => id).sort()).toEqual(['gone', 'red'])
    expect((await fetchSuppliersByIds(shop, 'a', goods)).map(({ id }) => id)).toEqual(['gone'])
  })

  // The second case hides the paging clause two groups deep, so a look at the outermost clauses
  // alone would miss it.
  test.each([
    { clause: Q.sortBy('name'), kinds: 'sortBy' },
    {
      clause: Q.and(Q.where('name', 'x'), Object.assign(Q.or(), { conditions: [Q.take(1)] })),
      kinds: 'take',
    },
  ])('refuse to be sorted or paged ($kinds), even without values', async ({ clause, kinds }) => {
    // The list of values is empty and no query would run, so the refusal must come before the
    // values are split.
    await expect(fetchInFieldChunks(shop, 'customers', 'id', [], [clause])).rejects.toThrow(
      `Chunk helper clauses must not include pagination or sorting (${kinds}). Fetch all matching rows per chunk, then sort/page in application code.`,
    )
  })
})

test('a condition with too many values is found inside groups', () => {
  // The 201 ids are one over the default limit. The limit itself is still allowed, as the second
  // call with 201 shows.
  const clauses = [Q.and(Q.where('name', 'x'), Q.or(Q.where('id', Q.oneOf(IDS.slice(0, 201)))))]
  expect(() => assertOneOfAritySafe(clauses)).toThrow('201 values, more than 200')
  expect(() => assertOneOfAritySafe(clauses, 201)).not.toThrow()
})

test('a later row takes the place of an earlier one with its key', () => {
  const rows = [
    { id: 'a', version: 1 },
    { id: 'b', version: 1 },
    { id: 'a', version: 2 },
  ]
  // A Map overwrites the value but keeps the key's first place, so version 2 of 'a' still stands
  // before 'b'.
  expect(mergeRecordsByKey(rows)).toEqual([rows[2], rows[1]])
})

test('chunks of work follow each other', async () => {
  const steps: string[] = []
  await forEachChunk([1, 2, 3], 2, async (chunk) => {
    steps.push(`begin ${chunk}`)
    // Gives way in the middle of a chunk: if chunks overlapped, 'begin 3' would come before 'end
    // 1,2'.
    await Promise.resolve()
    steps.push(`end ${chunk}`)
  })
  expect(steps).toEqual(['begin 1,2', 'end 1,2', 'begin 3', 'end 3'])
  // A size of 0 could never get through the items, so it is refused.
  await expect(forEachChunk([1], 0, async () => {})).rejects.toThrow()
})
