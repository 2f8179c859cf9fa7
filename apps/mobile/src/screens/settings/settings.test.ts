/*
 * Checks the rules behind the settings screens: which shop is a staff member's default, how
 * repeated names and typed markups are treated, which permissions go together, and when a colour
 * or customer tag may be renamed or removed. The shop cases fold actions through the reducer and
 * compare the outcome as text. The master data case runs against a test database, and its steps
 * build on one another, so their order matters.
 */
import { PURCHASE_PRICE_VIEW_PERMISSION } from '@corvane/shared/records'
import { Q } from '@nozbe/watermelondb'
import { expect, it } from 'vitest'
import { openTestShop, SHOP } from '../../bookkeeping/testShop'
import { recordsOf } from '../../database/models'
import { acceptMarkupText, readMarkupRate } from './markup'
import { addMasterData, masterDataQuery, removeMasterData, renameMasterData } from './masterData'
import { addPermissions, removePermissions } from './rolePermissions'
import {
  dedupeAddStaffOptions,
  initialShopAssignments,
  type ShopAssignmentsAction,
  shopAssignmentsReducer,
  toShopRolesPayload,
} from './shopAssignments'

const toggle = (shopId: string): ShopAssignmentsAction => ({
  type: 'toggleShop',
  shopId,
  fallbackRoleId: 'clerk',
})
/**
 * With no shops to choose from, the initial state is empty although a role is given, so the
 * outcome is due to the actions alone.
 */
const assign = (...actions: readonly ShopAssignmentsAction[]) =>
  actions.reduce(shopAssignmentsReducer, initialShopAssignments([], 'clerk'))
/**
 * Entries come out in the order of the map, so the text pins the order of the shops as well as
 * their roles and default.
 */
const shown = (...actions: readonly ShopAssignmentsAction[]) =>
  toShopRolesPayload(assign(...actions))
    .map(({ shopId, roleId, isDefault }) => `${shopId} ${roleId}${isDefault ? ' default' : ''}`)
    .join(', ')

it('whoever works in a shop has exactly one default, also when that shop is taken away', () => {
  const all = [toggle('A'), toggle('B'), toggle('C')]
  expect(shown(...all)).toBe('A clerk default, B clerk, C clerk')
  // A was the default. Once it is gone no entry is marked, and the first one left, B, takes over.
  expect(shown(...all, toggle('A'))).toBe('B clerk default, C clerk')
  expect(shown(...all, toggle('A'), toggle('B'), toggle('C'))).toBe('')
  expect(shown(...all, { type: 'setDefault', shopId: 'B' })).toBe(
    'A clerk, B clerk default, C clerk',
  )
  // Setting a known key again keeps its place in the map, so A stays first and stays the default.
  expect(shown(...all, { type: 'setRole', shopId: 'A', roleId: 'boss' })).toBe(
    'A boss default, B clerk, C clerk',
  )
  const state = assign(...all)
  const unchanged: readonly ShopAssignmentsAction[] = [
    { type: 'setDefault', shopId: 'D' },
    { type: 'setRole', shopId: 'A', roleId: 'clerk' },
  ]
  // `toBe` asks for the same object: an unknown shop, or a role already held, must not produce a
  // new state.
  for (const action of unchanged) expect(shopAssignmentsReducer(state, action)).toBe(state)
})

it('offers each name once, and nameless options by themselves', () => {
  // Ids 0 and 1 both trim to 总店, so 1 is dropped; 2 and 3 have no name left and are told apart by
  // id.
  const options = [' 总店 ', '总店', '', ' '].map((name, index) => ({ id: String(index), name }))
  expect(dedupeAddStaffOptions(options).map(({ id }) => id)).toEqual(['0', '2', '3'])
})

it.each([
  ['12.5', 12.5],
  ['12.', 12],
  ['.5', 0.5],
  ['', 0],
  ['.', 0],
  ['1.2.3', undefined],
  ['-5', undefined],
  ['5%', undefined],
])('a markup typed as "%s" is %s', (text, rate) => {
  // Refused text gives undefined and is not read as a rate, while a half-typed "12." is accepted
  // and reads as 12.
  const accepted = acceptMarkupText(text)
  expect(accepted === undefined ? undefined : readMarkupRate(accepted)).toBe(rate)
})

it('a role that buys sees what it costs, and one that does not see it cannot buy', () => {
  const buyer = addPermissions(['sales.view'], ['goods.purchase.create'])
  expect(buyer).toEqual(['sales.view', 'goods.purchase.create', PURCHASE_PRICE_VIEW_PERMISSION])
  // Taking away the sight of purchase prices takes the right to create purchases with it.
  expect(removePermissions(buyer, [PURCHASE_PRICE_VIEW_PERMISSION])).toEqual(['sales.view'])
  expect(removePermissions(buyer, ['sales.view'])).toEqual(buyer.slice(1))
})

it('keeps one word for one thing, and those that goods or customers are described with', async () => {
  const database = await openTestShop()
  const context = { ...SHOP, userId: SHOP.operatedBy }
  const names = async (type: 'color' | 'customer_tag') =>
    (await masterDataQuery(database, type, SHOP.tenantId).fetch()).map(({ name }) => name)
  const itemCalled = async (type: 'color' | 'customer_tag', name: string) => {
    const items = await masterDataQuery(database, type, SHOP.tenantId).fetch()
    const item = items.find((one) => one.name === name)
    if (!item) throw new Error(`There is no ${name}`)
    return { id: item.id, name }
  }
  // The name is trimmed before it is compared, and 红 exists already, so nothing new is made.
  expect(await addMasterData(database, context, 'color', ' 红 ')).toEqual({
    name: '红',
    isNew: false,
  })
  await addMasterData(database, context, 'color', '绿')
  // One product uses 红, nothing uses 绿, and 均色 is a preset, so each stands for a different rule
  // below.
  const [red, green, seed] = await Promise.all(
    ['红', '绿', '均色'].map((name) => itemCalled('color', name)),
  )
  if (!red || !green || !seed) throw new Error('The colours are missing')
  await expect(removeMasterData(database, context, 'color', red)).rejects.toThrow('1 款商品')
  await expect(renameMasterData(database, context, 'color', green, '红')).rejects.toThrow('已存在')
  await expect(renameMasterData(database, context, 'color', seed, '黑')).rejects.toThrow('系统预置')
  await removeMasterData(database, context, 'color', green)
  expect(await names('color')).not.toContain('绿')

  await addMasterData(database, context, 'customer_tag', '老客')
  const [customer] = await recordsOf(database, 'customers').query(Q.take(1)).fetch()
  // The customer holds its tags as JSON text with the names themselves, so a rename has to rewrite
  // the customer too.
  await database.write(async () => {
    await customer?.update((row) => {
      row.tags = '["老客"]'
    })
  })
  const tag = await itemCalled('customer_tag', '老客')
  await expect(removeMasterData(database, context, 'customer_tag', tag)).rejects.toThrow('1 位客户')
  await renameMasterData(database, context, 'customer_tag', tag, '熟客')
  expect(customer?.tags).toBe('["熟客"]')
})
