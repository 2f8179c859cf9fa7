import type { Database } from '@nozbe/watermelondb'
import type { Observable } from 'rxjs'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestDatabase, storeRows } from '../database/testDatabase'
import { clearSessionScopedInMemoryCaches } from '../services/session/sessionCaches'
import { getCachedEntityListSnapshot, observeEntityList$ } from './entityLists'

const everyone = { tenantId: 'a' }
const customer = (name: string, pinyin: string, fields: object = {}) => ({
  tenant_id: 'a',
  id: name,
  name,
  pinyin,
  ...fields,
})

let shop: Database
beforeEach(async () => {
  shop = await openTestDatabase()
  await storeRows(shop, {
    customers: [
      customer('王芳', 'wangfang', { phone: '138', created_at: 1 }),
      customer('王敏', 'wangmin', { created_at: 2 }),
      customer('汪洋', 'wangyang', { phone: '+86 139-1111 2222', created_at: 3 }),
      customer('走了', 'zoule', { is_deleted: true }),
      customer('别家', 'biejia', { tenant_id: 'b' }),
    ],
  })
})

const subscriptions: { unsubscribe(): void }[] = []
afterEach(() => {
  for (const subscription of subscriptions.splice(0)) subscription.unsubscribe()
  return clearSessionScopedInMemoryCaches()
})

/** Every list that was told, as names. */
function follow(list: Observable<readonly { readonly name: string }[]>) {
  const lists: string[] = []
  subscriptions.push(list.subscribe((rows) => lists.push(rows.map(({ name }) => name).join(' '))))
  return lists
}

test.each([
  ['', {}, '汪洋 王敏 王芳'],
  ['王', {}, '王敏 王芳'],
  ['王', { inputSource: 'voice' }, '王敏 王芳 汪洋'],
  ['王', { inputSource: 'voice', limit: 2 }, '王敏 王芳'],
  ['138', {}, '王芳'],
  ['13911112222', {}, '汪洋'],
  ['139 1111 2222', {}, '汪洋'],
  ['wm', {}, '王敏'],
  ['旺', {}, '汪洋 王敏 王芳'],
  ['黄番', {}, '王芳'],
  ['zzz', {}, ''],
] as const)('the customers for "%s" %o are %s', async (keyword, options, names) => {
  const lists = follow(observeEntityList$(shop, 'customers', { ...everyone, ...options, keyword }))
  await vi.waitFor(() => expect(lists).toEqual([names]))
})

test('a list follows its rows, and an unnamed tenant has none', async () => {
  const lists = follow(observeEntityList$(shop, 'customers', everyone))
  await vi.waitFor(() => expect(lists).toHaveLength(1))
  await storeRows(shop, { customers: [customer('新客', 'xinke', { created_at: 9 })] })
  await vi.waitFor(() => expect(lists.at(-1)).toBe('新客 汪洋 王敏 王芳'))
  expect(follow(observeEntityList$(shop, 'customers', { tenantId: '' }))).toEqual([''])
})

test('the default list is read once for all and is there at once, until the user changes', async () => {
  const read = vi.spyOn(shop.adapter.underlyingAdapter, 'query')
  const first = follow(observeEntityList$(shop, 'customers', everyone))
  const second = follow(observeEntityList$(shop, 'customers', everyone))
  await vi.waitFor(() => expect(first).toHaveLength(1))
  expect(second).toEqual(first)
  expect(follow(observeEntityList$(shop, 'customers', everyone))).toEqual(first)
  expect(read).toHaveBeenCalledTimes(1)
  expect(getCachedEntityListSnapshot('customers', everyone)).toHaveLength(3)
  expect(getCachedEntityListSnapshot('customers', { ...everyone, limit: 5 })).toBeUndefined()

  await clearSessionScopedInMemoryCaches()
  expect(getCachedEntityListSnapshot('customers', everyone)).toBeUndefined()
  await storeRows(shop, { customers: [customer('晚到', 'wandao')] })
  await vi.waitFor(() => expect(first).toHaveLength(2))
  expect(getCachedEntityListSnapshot('customers', everyone)).toBeUndefined()
})
