/*
 * Each test starts from a fresh database in which the flows and the stored projection give
 * different balances, so a figure tells which of the two was read. The projection rows are there
 * from the start but count only after `showProjection` has written the meta row. Single reads,
 * live watches, the sharing of a watch and the answer without a tenant are checked in turn.
 */
import type { Database } from '@nozbe/watermelondb'
import { firstValueFrom } from 'rxjs'
import { beforeEach, expect, test, vi } from 'vitest'
import { PARTNER_ACCOUNT_PROJECTION_VERSION } from '../../database/projections/meta'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import {
  observePartnerAccountBalance$,
  observePartnerAccountBalances$,
  observePartnerAccountBalancesState$,
  queryPartnerAccountBalance,
  queryPartnerAccountBalances,
  resetPartnerAccountBalanceObservableCache,
} from './balances'

const customers = { tenantId: 'a', partnerType: 'customer' } as const
/**
 * `row` is spread last, so a test can replace any column, the shop or partner type included.
 */
const flow = (partner_id: string, amount: number, row: object = {}) => ({
  tenant_id: 'a',
  shop_id: 's',
  partner_type: 'customer',
  partner_id,
  amount,
  ...row,
})
const balance = (partner_id: string, balance: number, shop_id = 's') => ({
  tenant_id: 'a',
  shop_id,
  partner_type: 'customer',
  partner_id,
  balance,
})

let shop: Database
beforeEach(async () => {
  shop = await openTestDatabase()
  await storeRows(shop, {
    partner_ar_flows: [
      flow('li', 0.1),
      flow('li', 0.2),
      flow('li', 5, { shop_id: 't' }),
      flow('li', 9, { is_deleted: true }),
      flow('wang', -3),
      flow('mill', -40, { partner_type: 'supplier' }),
    ],
    partner_account_balances: [balance('li', 1), balance('li', 2, 't')],
  })
})

/**
 * Marks the first build as completed at the current version; the balance rows themselves stay as
 * they are.
 */
const showProjection = () =>
  storeRows(shop, {
    partner_account_projection_meta: [
      {
        tenant_id: 'a',
        projection_version: PARTNER_ACCOUNT_PROJECTION_VERSION,
        initial_build_completed: true,
      },
    ],
  })

test('balances are summed from the flows until the projection is ready', async () => {
  const read = async (shopId?: string) => [
    ...(await queryPartnerAccountBalances(shop, { ...customers, shopId })),
  ]
  // For li that is 0.1 + 0.2 + 5 over both shops; the deleted 9 is left out.
  expect(await read()).toEqual([
    ['li', 5.3],
    ['wang', -3],
  ])
  // Exactly 0.3, where adding 0.1 and 0.2 as floating point numbers would give
  // 0.30000000000000004.
  expect(await read('s')).toEqual([
    ['li', 0.3],
    ['wang', -3],
  ])
  const mill = { tenantId: 'a', partnerType: 'supplier', partnerId: 'mill' } as const
  // The sign is turned for suppliers: a flow of -40 leaves 40 to pay.
  expect(await queryPartnerAccountBalance(shop, mill)).toBe(40)
  await showProjection()
  // li has 1 + 2 in the projection. wang has flows but no row there, and so drops out of the list.
  expect(await read()).toEqual([['li', 3]])
  expect(await read('t')).toEqual([['li', 2]])
  expect(await queryPartnerAccountBalance(shop, mill)).toBe(0)
})

test('a list of balances follows new debts and changes to the projection by itself', async () => {
  const seen: unknown[] = []
  const watch = () => observePartnerAccountBalance$(shop, { ...customers, partnerId: 'li' })
  const subscription = watch().subscribe((value) => seen.push(value))
  await vi.waitFor(() => expect(seen).toEqual([5.3]))
  // Two debts stored together give one new value, 5.3 + 2, with no 6.3 in between.
  await storeRows(shop, { partner_ar_flows: [flow('li', 1), flow('li', 1)] })
  await vi.waitFor(() => expect(seen).toEqual([5.3, 7.3]))
  await showProjection()
  await vi.waitFor(() => expect(seen).toEqual([5.3, 7.3, 3]))
  subscription.unsubscribe()
})

test('all who watch the same balances share one watch, until the next user signs in', async () => {
  const watched = observePartnerAccountBalancesState$(shop, customers)
  expect(observePartnerAccountBalancesState$(shop, customers)).toBe(watched)
  expect((await firstValueFrom(watched)).balances.size).toBe(2)
  await storeRows(shop, { partner_ar_flows: [flow('zhao', 1)] })
  // The first value after the write must already hold zhao beside li and wang; an old one played
  // again would give 2.
  expect((await firstValueFrom(watched)).balances.size).toBe(3)
  resetPartnerAccountBalanceObservableCache()
  expect(observePartnerAccountBalancesState$(shop, customers)).not.toBe(watched)
})

test('nobody has a balance without a tenant', async () => {
  const nobody = { ...customers, tenantId: '' }
  expect(await queryPartnerAccountBalances(shop, nobody)).toEqual(new Map())
  const state = await firstValueFrom(observePartnerAccountBalancesState$(shop, nobody))
  expect(state).toEqual({ ready: false, balances: new Map() })
  expect(await firstValueFrom(observePartnerAccountBalances$(shop, nobody))).toEqual(new Map())
})
