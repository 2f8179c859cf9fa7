/*
 * Checks the rules for customer tags on a small shop with a live tag, a deleted one and one of
 * another tenant, and with customers whose tags are tidy, untidy, unreadable or deleted. The tests
 * follow a tag from the check of its name, through its creation along with a customer, to its
 * renaming on the customers that carry it. The last one covers which entered fields make up a
 * partner's profile.
 */
import { expect, test } from 'vitest'
import { recordsOf } from '../../database/models'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import {
  appendMissingCustomerTagCreates,
  assertCustomerTagNameAvailable,
  countCustomersReferencingTagName,
  fetchCustomersReferencingTagName,
  prepareCustomerTagRenameCustomerUpdates,
  requireCanonicalCustomerTagName,
  resolveMissingCustomerTagDefinitions,
} from './customerTags'
import { customerProfileFields, supplierProfileFields } from './profileFields'

const mine = { tenant_id: 'a' }

async function openShop() {
  const database = await openTestDatabase()
  await storeRows(database, {
    customer_tags: [
      { ...mine, id: 'vip', name: '老 客户' },
      { ...mine, id: 'gone', name: '批发', is_deleted: true },
      { id: 'theirs', tenant_id: 'b', name: '零售' },
    ],
    customers: [
      { ...mine, id: 'li', tags: '["老 客户","零售"]' },
      { ...mine, id: 'wang', tags: '["VIP","老  客户"]' },
      { ...mine, id: 'damaged', tags: '老 客户' },
      { ...mine, id: 'left', tags: '["老 客户"]', is_deleted: true },
    ],
  })
  return database
}

test('two tags never have one name, whatever the blanks in it', async () => {
  const database = await openShop()
  const isFree = (name: string, options?: { excludeId?: string; duplicateSuffix?: string }) =>
    assertCustomerTagNameAvailable(database, 'a', name, options)
  // Trimmed and with its blanks joined, this is the name of vip.
  await expect(isFree(' 老   客户 ')).rejects.toThrow('「老 客户」已存在，不可重复')
  await expect(isFree('老 客户', { duplicateSuffix: '请改名' })).rejects.toThrow('已存在，请改名')
  // A tag doesn't stand in its own way when it is saved again.
  await isFree('老 客户', { excludeId: 'vip' })
  // Free because the tag is deleted, belongs to tenant b, or is blank. Blank names are refused by
  // `requireCanonicalCustomerTagName` instead.
  await Promise.all(['批发', '零售', ' '].map((name) => isFree(name)))
  expect(() => requireCanonicalCustomerTagName('  ')).toThrow('标签名称不能为空')
})

test('a customer brings along the tags that nobody has defined, once each', async () => {
  const database = await openShop()
  const missing = await resolveMissingCustomerTagDefinitions(
    database,
    'a',
    '["新客"," 新客 ","批发","老 客户","零售",""]',
  )
  // 新客 is named twice but comes once, 批发 is known although deleted, and 零售 exists only for tenant
  // b.
  expect(missing).toEqual(['新客', '零售'])
  const operations: Parameters<typeof database.batch>[0][] = []
  appendMissingCustomerTagCreates(database, operations, 'a', missing)
  await database.write(() => database.batch(...operations))
  expect(await resolveMissingCustomerTagDefinitions(database, 'a', '["新客"]')).toEqual([])
})

test('a renamed tag is renamed on its customers, and one with damaged tags is left alone', async () => {
  const database = await openShop()
  // li and wang. The tags of damaged are no JSON, and left is deleted.
  expect(await countCustomersReferencingTagName(database, 'a', '老 客户')).toBe(2)
  expect(await countCustomersReferencingTagName(database, 'a', '老 客户', 'li')).toBe(1)
  const customers = await fetchCustomersReferencingTagName(database, 'a', '老 客户')
  const renamed = prepareCustomerTagRenameCustomerUpdates(customers, '老 客户', 'VIP')
  await database.write(() => database.batch([...renamed]))
  const stored = await recordsOf(database, 'customers').query().fetch()
  // wang had VIP already, so the renamed tag merges with it instead of standing there twice.
  expect(stored.map(({ tags }) => tags)).toEqual([
    '["VIP","零售"]',
    '["VIP"]',
    '老 客户',
    '["老 客户"]',
  ])
})

test("a partner's profile is what people enter, empty fields too", () => {
  // `balance` is no profile field and is dropped, while the empty `tags` is kept.
  expect(customerProfileFields({ name: '李', tags: '', balance: 3 })).toEqual({
    name: '李',
    tags: '',
  })
  expect(supplierProfileFields({ name: '厂', tags: '', bankName: null })).toEqual({
    name: '厂',
    bankName: null,
  })
})
