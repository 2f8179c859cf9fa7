/*
 * Runs the queries behind the partner lists against a test database that is opened and filled
 * before each test. The helper below goes through the steps in the order they depend on each
 * other: sort mode, keyword condition, page, totals. Page and totals share one condition, so they
 * must agree on who is found. Balances are stored from the start but count only after
 * showBalances, which lets a test look at both states.
 */
import { DEFAULT_CUSTOMER } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, expect, test } from 'vitest'
import { PARTNER_ACCOUNT_PROJECTION_VERSION } from '../../database/projections/meta'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import {
  fetchPartnerListKpi,
  resolvePartnerKeyword,
  resolvePartnerListSortMode,
  searchPartnerPage,
} from './page'
import type { PartnerEntity } from './sql'

/**
 * Tags are stored as JSON text. Fields in row come last and replace the defaults, such as the
 * tenant.
 */
const partner = (id: string, name: string, pinyin: string, row: object = {}) => ({
  id,
  tenant_id: 'a',
  name,
  pinyin,
  tags: '[]',
  ...row,
})
/**
 * By default a customer's balance in shop 's'; row can move it to another shop or to a supplier.
 */
const balance = (partner_id: string, balance: number, row: object = {}) => ({
  tenant_id: 'a',
  shop_id: 's',
  partner_type: 'customer',
  partner_id,
  balance,
  ...row,
})
/**
 * Stores the meta row that declares the balances of tenant 'a' complete at the current projection
 * version. It changes no balance.
 */
const showBalances = () =>
  storeRows(shop, {
    partner_account_projection_meta: [
      {
        tenant_id: 'a',
        projection_version: PARTNER_ACCOUNT_PROJECTION_VERSION,
        initial_build_completed: true,
      },
    ],
  })

let shop: Database
beforeEach(async () => {
  shop = await openTestDatabase()
  // Several rows are here to be left out: a deleted customer, one of tenant 'b', and the 900 that
  // wang owes in shop 't'. If one leaks in, the ids or the totals below change.
  await storeRows(shop, {
    customers: [
      partner('walk-in', '散户', 'sanhu', { phone: DEFAULT_CUSTOMER.PHONE, created_at: 9 }),
      partner('li', '李红', 'lihong', { tags: '["VIP","批发"]', created_at: 1 }),
      partner('wang', '王姐', 'wangjie', { phone: '138_00', tags: '["VIP客"]', created_at: 2 }),
      partner('an', '安安100%棉', 'ananmian', { created_at: 3 }),
      partner('gone', '张三', 'zhangsan', { is_deleted: true }),
      partner('theirs', '张三', 'zhangsan', { tenant_id: 'b' }),
    ],
    suppliers: [partner('mill', '广州制衣', 'guangzhouzhiyi', { last_modified: 5 })],
    partner_account_balances: [
      balance('li', -50),
      balance('wang', 20),
      balance('wang', 900, { shop_id: 't' }),
      balance('mill', 7, { partner_type: 'supplier' }),
    ],
  })
})

/**
 * The default tag is an empty string, which must not narrow the list, and the limit of 9 exceeds
 * the four customers that can be found.
 */
async function list(
  entity: PartnerEntity,
  { tags = [''], keyword = '', limit = 9, offset = 0 } = {},
) {
  const filter = {
    entity,
    tenantId: 'a',
    shopId: 's',
    keyword,
    tags,
    inputSource: 'keyboard',
  } as const
  // Asked anew on each call, so calling showBalances between two calls changes the order of the
  // second.
  const { sortMode } = await resolvePartnerListSortMode(shop, 'a')
  const request = { ...filter, offset, limit, pinDefaultCustomer: true, sortMode }
  const condition = await resolvePartnerKeyword(shop, filter)
  const page = await searchPartnerPage(shop, request, condition)
  const { totalCount, totalOwed } = await fetchPartnerListKpi(shop, filter, condition)
  return { ...page, ids: page.rows.map(({ id }) => id), totalCount, totalOwed }
}

test('who owes most in this shop comes first, after the walk-in customer; a credit is no debt', async () => {
  // While balances aren't ready, the walk-in customer leads, the others come newest first (created
  // 3, 2, 1), and the debt is 0 although wang has a balance of 20.
  expect(await list('customers')).toMatchObject({
    ids: ['walk-in', 'an', 'wang', 'li'],
    totalOwed: 0,
  })
  await showBalances()
  const { balances, ...listed } = await list('customers')
  // Now wang's 20 comes right after the pinned customer. an with no balance and li with -50 tie at
  // no debt and follow by name.
  expect(listed).toMatchObject({
    ids: ['walk-in', 'wang', 'an', 'li'],
    totalCount: 4,
    totalOwed: 20,
  })
  // The credit itself is still reported; it is left out of the order and the total alone.
  expect(balances.get('li')).toEqual({ balance: -50 })
  expect(await list('suppliers')).toMatchObject({ ids: ['mill'], totalOwed: 7 })
})

test('pages follow each other without a gap, and the last one says so', async () => {
  // Four customers with a limit of 3 leave one for the second page, which starts at the offset the
  // first one returned.
  const first = await list('customers', { limit: 3 })
  expect(first).toMatchObject({ ids: ['walk-in', 'an', 'wang'], hasMore: true, nextOffset: 3 })
  const last = await list('customers', { limit: 3, offset: first.nextOffset })
  expect(last).toMatchObject({ ids: ['li'], hasMore: false })
})

// '8_0' stands literally in the phone 138_00, and '100%' in a name. 黎红 is written nowhere but
// sounds like 李红. The tag VIP finds li and not wang, whose tag is VIP客, and neither spaces nor a
// repeated tag change the result.
test.each([
  ['a part of the name', { keyword: ' 王 ' }, ['wang']],
  ['a wildcard of SQL is a character like any other', { keyword: '100%' }, ['an']],
  ['also in a phone', { keyword: '8_0' }, ['wang']],
  ['initials', { keyword: 'lh' }, ['li']],
  ['a name that only sounds so', { keyword: '黎红' }, ['li']],
  ['whole tags, any of them', { tags: [' VIP ', 'VIP', '没有'] }, ['li']],
  ['nobody', { keyword: '完全没有' }, []],
])('finds by %s', async (_, request, ids) => {
  // The total has to match as well, which shows that the count uses the same condition as the
  // page.
  expect(await list('customers', request)).toMatchObject({ ids, totalCount: ids.length })
})

test('suppliers have no tags to be found by', async () => {
  // The tag is ignored for suppliers; applied, it would leave nobody.
  expect(await list('suppliers', { tags: ['VIP'] })).toMatchObject({ ids: ['mill'] })
})
