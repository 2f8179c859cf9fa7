/*
 * Checks which rows the refetch list names once a plan is remembered, and which names leave it
 * when the server has answered. Each case in the table stores a single row, builds a partial plan
 * around it, remembers that plan and reads the list back. The list lives in the database, so a
 * fresh one for each test means it starts empty. The last test needs no plan: it adds and forgets
 * names directly.
 */
import type { Database, Model } from '@nozbe/watermelondb'
import { beforeEach, expect, it } from 'vitest'
import type { TableName } from '../../../database/schema/tables'
import { openTestDatabase, storeRows } from '../../../database/testDatabase'
import { type DbMutationPlan, emptyDbMutationPlan } from './plan'
import {
  addToRefetchList,
  forgetRefetched,
  type RefetchList,
  readRefetchList,
  rememberRefetches,
} from './refetchList'

let database: Database
beforeEach(async () => {
  database = await openTestDatabase()
})

async function store(table: TableName, row: object): Promise<Model> {
  await storeRows(database, { [table]: [{ id: 'row', tenant_id: 't', ...row }] })
  return database.get(table).find('row')
}

/**
 * The changed column matters: with is_latest alone the row would count as merely retired and would
 * not be asked for.
 */
const edited = { _status: 'updated', _changed: 'name' }
const restore = (record: Model) => ({ syncStatusRestores: [{ record }] })
const destroy = (record: Model) => ({ destroyRecords: [record] })

it.each<{
  row: string
  table: TableName
  stored: object
  plan: (record: Model) => Partial<DbMutationPlan>
  asked: RefetchList
}>([
  {
    row: 'a partner whose change was taken back',
    table: 'customers',
    stored: edited,
    plan: restore,
    asked: { customers: ['row'] },
  },
  {
    row: 'a product, by its business id',
    table: 'products',
    stored: { ...edited, business_id: 'shirt' },
    plan: restore,
    asked: { products: ['shirt'] },
  },
  {
    row: 'a removed row that the server has',
    table: 'customers',
    stored: edited,
    plan: destroy,
    asked: { customers: ['row'] },
  },
  {
    row: 'no row that the server never had',
    table: 'customers',
    stored: {},
    plan: destroy,
    asked: {},
  },
  {
    row: 'no version that was only retired',
    table: 'sales_orders',
    stored: { _status: 'updated', _changed: 'is_latest' },
    plan: restore,
    asked: {},
  },
  {
    row: "no row that takes the server's values at once",
    table: 'customers',
    stored: edited,
    // The restore alone would put the row on the list. The field update for the same record takes
    // it off again, because the plan itself supplies the value.
    plan: (record) => ({
      ...restore(record),
      fieldUpdates: [{ record, assignments: { name: '王' } }],
    }),
    asked: {},
  },
  {
    row: 'nothing that lives on this device alone',
    table: 'drafts',
    stored: { _status: 'updated', _changed: 'data' },
    plan: destroy,
    asked: {},
  },
])('the next pull asks for $row', async ({ table, stored, plan, asked }) => {
  const record = await store(table, stored)
  await rememberRefetches(database, { ...emptyDbMutationPlan(), ...plan(record) })
  expect(await readRefetchList(database)).toEqual(asked)
})

it('what was added while the server answered is asked for next time', async () => {
  await addToRefetchList(database, [{ table: 'customers', name: 'wang' }])
  // This snapshot holds wang only. Afterwards wang is added again and li is new, so forgetting the
  // snapshot must leave li.
  const asked = await readRefetchList(database)
  await addToRefetchList(database, [
    { table: 'customers', name: 'wang' },
    { table: 'customers', name: 'li' },
  ])
  await forgetRefetched(database, asked)
  expect(await readRefetchList(database)).toEqual({ customers: ['li'] })
  // Forgetting the last name removes the stored entry, and reading then falls back to an empty
  // object.
  await forgetRefetched(database, { customers: ['li'] })
  expect(await readRefetchList(database)).toEqual({})
})
