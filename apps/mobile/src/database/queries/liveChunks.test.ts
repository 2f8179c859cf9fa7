import { type Database, Q } from '@nozbe/watermelondb'
import { firstValueFrom, lastValueFrom } from 'rxjs'
import { afterEach, expect, test, vi } from 'vitest'
import type { Customer } from '../models'
import { observeRows } from '../objectLayer/liveQueries'
import { wipeDatabase } from '../objectLayer/wipe'
import { openTestDatabase, storeRows } from '../testDatabase'
import { observeFieldChunks$, observeInvalidateOnFieldChunks$ } from './liveChunks'

const subscriptions: { unsubscribe(): void }[] = []
afterEach(() => {
  for (const subscription of subscriptions.splice(0)) subscription.unsubscribe()
})

const IDS = Array.from({ length: 450 }, (_, index) => `customer-${index}`)

async function openShop(): Promise<Database> {
  const shop = await openTestDatabase()
  await storeRows(shop, { customers: IDS.map((id) => ({ id, tenant_id: 'a' })) })
  return shop
}

/** Every list that was told, as the names by id. */
function follow(shop: Database, observeColumns?: readonly string[]) {
  const lists: Record<string, string>[] = []
  const rows = observeFieldChunks$({
    database: shop,
    table: 'customers',
    fieldName: 'id',
    ids: IDS,
    baseClauses: [Q.where('is_deleted', false)],
    observeColumns,
  })
  subscriptions.push(
    rows.subscribe((customers) =>
      lists.push(Object.fromEntries(customers.map(({ id, name }) => [id, name]))),
    ),
  )
  return lists
}

async function change(shop: Database, ids: readonly string[], values: Partial<Customer>) {
  await shop.write(async () => {
    const customers = await shop
      .get<Customer>('customers')
      .query(Q.where('id', Q.oneOf([...ids])))
      .fetch()
    await shop.batch(
      customers.map((customer) => customer.prepareUpdate((row) => void Object.assign(row, values))),
    )
  })
}

test('a change in one chunk, or in several at once, is told once and with all rows', async () => {
  const shop = await openShop()
  const lists = follow(shop)
  await vi.waitFor(() => expect(lists).toHaveLength(1))
  expect(Object.keys(lists[0] ?? {})).toHaveLength(450)

  await change(shop, ['customer-449'], { name: '王小姐' })
  expect(lists).toHaveLength(2)
  expect(Object.keys(lists[1] ?? {})).toHaveLength(450)
  expect(lists[1]).toMatchObject({ 'customer-449': '王小姐' })

  await change(shop, ['customer-0', 'customer-449'], { isDeleted: true })
  expect(lists).toHaveLength(3)
  expect(Object.keys(lists[2] ?? {})).toHaveLength(448)
})

test('a change in a column that nobody watches is not told', async () => {
  const shop = await openShop()
  const lists = follow(shop, ['phone'])
  await vi.waitFor(() => expect(lists).toHaveLength(1))
  await change(shop, ['customer-1'], { name: '王小姐' })
  await change(shop, ['customer-1'], { phone: '138' })
  expect(lists).toHaveLength(2)
})

test('after a wipe a list shows the rows of the next user, never those of the one before', async () => {
  const shop = await openShop()
  const lists = follow(shop)
  const sorted: string[][] = []
  const inOrder = shop.get<Customer>('customers').query(Q.sortBy('name'), Q.take(1))
  subscriptions.push(
    observeRows([inOrder]).subscribe((rows) => sorted.push(rows.map(({ name }) => name))),
  )
  await vi.waitFor(() => expect(lists).toHaveLength(1))

  await wipeDatabase(shop)
  await vi.waitFor(() => expect(lists.at(-1)).toEqual({}))
  await storeRows(shop, { customers: [{ id: 'customer-449', name: '李先生' }] })
  await vi.waitFor(() => expect(lists.at(-1)).toEqual({ 'customer-449': '李先生' }))
  await vi.waitFor(() => expect(sorted.at(-1)).toEqual(['李先生']))
  expect(lists).toHaveLength(3)
})

test('a query that fails ends the stream with its error', async () => {
  const shop = await openShop()
  const options = {
    database: shop,
    table: 'customers',
    fieldName: 'no_such_column',
    ids: IDS,
  } as const
  await expect(firstValueFrom(observeInvalidateOnFieldChunks$(options))).rejects.toThrow(
    'no_such_column',
  )
})

test('without ids there is one empty list', async () => {
  const shop = await openTestDatabase()
  const options = { database: shop, table: 'customers', fieldName: 'id', ids: [''] } as const
  await expect(lastValueFrom(observeFieldChunks$(options))).resolves.toEqual([])
})
