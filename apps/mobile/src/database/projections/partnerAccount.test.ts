/*
 * Checks partner balances in two ways: through the builder on a test database, and through the
 * pure functions on rows written out here. The database tests store flows, let the builder write
 * balances and read those back with plain SQL, while `differsFromLedger` tells whether they still
 * match the flows. Each database test starts from a newly opened database with the same flows,
 * already rebuilt once.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, test } from 'vitest'
import { openTestDatabase, storeRows } from '../testDatabase'
import {
  aggregatePartnerBalancesFromFlows,
  aggregatePartnerBalancesFromProjectionRows,
  partnerAccountProjectionRequiresRebuild,
} from './partnerAccount'
import { partnerAccountProjectionBuilder } from './partnerAccountBuilder'
import { fetchSqlRows } from './projectionRows'

const { planScopes, rebuildTenant, differsFromLedger } = partnerAccountProjectionBuilder

/**
 * Both carry the columns that name an account, so a test flow adds an amount and overrides just
 * what differs, such as the shop.
 */
const wang = { tenant_id: 't', shop_id: 'main', partner_type: 'customer', partner_id: 'wang' }
const mill = { ...wang, partner_type: 'supplier', partner_id: 'mill' }

describe('balances', () => {
  let database: Database
  beforeEach(async () => {
    database = await openTestDatabase()
    await storeRows(database, {
      partner_ar_flows: [
        { ...wang, amount: 300 },
        { ...wang, amount: -100 },
        { ...wang, amount: 50, is_deleted: true },
        { ...wang, amount: 8, shop_id: 'east' },
        { ...mill, amount: -300.1 },
        { ...mill, amount: 100 },
        { ...mill, partner_id: 'paid', amount: -20 },
        { ...mill, partner_id: 'paid', amount: 20 },
      ],
    })
    await rebuildTenant(database, 't')
  })

  // In shop main wang has 300 - 100 = 200, as the deleted 50 doesn't count, and the 8 in shop east
  // stays apart. The supplier mill has -300.1 + 100 = -200.1, which turns into 200.1. The account
  // paid comes to 0 and still keeps its row.
  test('are above 0 for what is owed, by a customer as well as to a supplier', async () => {
    expect(await balances()).toEqual([
      { shop_id: 'east', partner_id: 'wang', balance: 8 },
      { shop_id: 'main', partner_id: 'mill', balance: 200.1 },
      { shop_id: 'main', partner_id: 'paid', balance: 0 },
      { shop_id: 'main', partner_id: 'wang', balance: 200 },
    ])
    await expect(differsFromLedger(database, 't')).resolves.toBe(false)
  })

  // Storing flows leaves the balances as they were, hence the difference at first. After the
  // update wang has 200 - 200 = 0 in main and mill a new account of 5 in west. The last rebuild
  // shows that updating by scope and building anew give the same rows.
  test('follow new flows', async () => {
    await storeRows(database, {
      partner_ar_flows: [
        { ...wang, amount: -200 },
        { ...mill, shop_id: 'west', amount: -5 },
      ],
    })
    await expect(differsFromLedger(database, 't')).resolves.toBe(true)
    // No ledger changes are passed, so both partners are added up from their stored flows.
    const prepare = await planScopes(database, 't', [
      { type: 'partner', shopId: 'main', partnerType: 'customer', id: 'wang' },
      { type: 'partner', shopId: 'west', partnerType: 'supplier', id: 'mill' },
    ])
    // `prepare` runs inside the write, since WatermelonDB wants prepared records batched right
    // away.
    await database.write(() => database.batch([...prepare()]))
    await expect(differsFromLedger(database, 't')).resolves.toBe(false)
    const projected = await balances()
    await rebuildTenant(database, 't')
    expect(await balances()).toEqual(projected)
  })

  function balances() {
    const sql = 'SELECT shop_id, partner_id, balance FROM partner_account_balances ORDER BY 1, 2'
    return fetchSqlRows(database, sql, [])
  }
})

// The tolerance is 0.000001: being off by 0.0000005 passes, by 0.000002 doesn't. No row at all
// stands for a missing account, and the same row twice for one left over.
test('the projection is built anew when an account is off by more than noise, missing or left over', () => {
  const row = { shopId: 'main', partnerType: 'customer', partnerId: 'wang', balance: 1 } as const
  const differs = (...actual: (typeof row | { balance: number })[]) =>
    partnerAccountProjectionRequiresRebuild(
      [row],
      actual.map((values) => ({ ...row, ...values })),
    )
  expect(differs({ balance: 1.0000005 })).toBe(false)
  expect(differs({ balance: 1.000002 })).toBe(true)
  expect(differs()).toBe(true)
  expect(differs(row, row)).toBe(true)
})

// The flows give -300 + 100 = -200, with the sign turned for a supplier; the deleted 70 would have
// made it 130. Projected rows are added up across shops, to exactly 0.3 and not the
// 0.30000000000000004 of plain addition. With a shop given nothing is added, and the later row
// replaces the earlier.
test('lists get the same balances from flows and from the projection', () => {
  const flows = [
    { partnerId: 'mill', amount: -300 },
    { partnerId: 'mill', amount: 100 },
    { partnerId: 'mill', amount: 70, isDeleted: true },
  ]
  expect(aggregatePartnerBalancesFromFlows(flows, 'supplier')).toEqual({ mill: 200 })
  expect(aggregatePartnerBalancesFromFlows(flows, 'customer')).toEqual({ mill: -200 })

  const rows = [
    { partnerId: 'mill', balance: 0.1 },
    { partnerId: 'mill', balance: 0.2 },
  ]
  expect(aggregatePartnerBalancesFromProjectionRows(rows, undefined)).toEqual({ mill: 0.3 })
  expect(aggregatePartnerBalancesFromProjectionRows(rows, 'main')).toEqual({ mill: 0.2 })
})
