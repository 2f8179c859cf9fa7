/*
 * Checks that the SQL condition for rows in force and the in-memory reader agree, table by table.
 * The same documents go into six document tables and the same lines into seven line tables, while
 * receipts, payments and expenses get money rows with their own numbering. Each table is then read
 * both ways and compared with one list of expected ids.
 */
import type { SyncTableName } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { beforeAll, expect, test } from 'vitest'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import { readEffectiveRows } from '../../database/queries/effectiveRows'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import { buildEffectiveBusinessSql } from './effectiveSql'

/**
 * The apostrophe would break the condition if the tenant were put into the SQL text unescaped.
 */
const TENANT = "o'hara"
const live = { tenant_id: TENANT, is_latest: true }

/**
 * Only "stands" and "restored" are in force. A is also cancelled at tenant b, and D in an older
 * version, and neither may count against the latest row here.
 */
const DOCUMENTS = [
  { ...live, id: 'stands', bill_no: 'A', status: 'completed' },
  { ...live, id: 'older', bill_no: 'A', status: 'completed', is_latest: false },
  { ...live, id: 'cancelled', bill_no: 'B', status: 'cancelled' },
  { ...live, id: 'cancelled later', bill_no: 'C', status: 'completed', cancelled_at: 5 },
  // Cancelled in a version that is no longer the latest, or at another tenant.
  { ...live, id: 'was cancelled', bill_no: 'D', status: 'cancelled', is_latest: false },
  { ...live, id: 'restored', bill_no: 'D', status: 'completed' },
  { ...live, id: 'of others', bill_no: 'A', status: 'cancelled', tenant_id: 'b' },
  { ...live, id: 'deleted', bill_no: 'E', status: 'completed', is_deleted: true },
]
/**
 * Lines follow their header: only the latest lines of A and D stand, and a line whose header is
 * deleted or absent doesn't.
 */
const LINES = ['A', 'B', 'C', 'D', 'E', 'without a header'].flatMap((billNo) => [
  { ...live, id: `line of ${billNo}`, bill_no: billNo },
  { ...live, id: `older line of ${billNo}`, bill_no: billNo, is_latest: false },
])

const documentTables = [
  'sales_orders',
  'sales_exchanges',
  'purchase_orders',
  'purchase_returns',
  'inventory_checks',
  'inventory_transfers',
] as const
const lineTables = [
  'sales_order_details',
  'sales_exchange_return_details',
  'sales_exchange_out_details',
  'purchase_order_details',
  'purchase_return_details',
  'inventory_check_details',
  'inventory_transfer_details',
] as const

let shop: Database
beforeAll(async () => {
  shop = await openTestDatabase()
  await storeRows(shop, {
    ...Object.fromEntries(documentTables.map((table) => [table, DOCUMENTS])),
    ...Object.fromEntries(lineTables.map((table) => [table, LINES])),
    receipts: moneyRows('RCT-', 'RCT-CAN-', 'sales', 'sales_exchange_out'),
    payments: moneyRows('PMT-', 'PMT-CAN-', 'purchase', 'purchase_order'),
    expenses: moneyRows('', 'REV-', 'rent', 'wages').map(
      ({ reference_no: _, reference_type: __, ...row }) => row,
    ),
  })
})

function moneyRows(prefix: string, reversePrefix: string, type: string, otherType: string) {
  // A reversal is matched by its number: RCT-CAN-2 undoes RCT-2, and neither stands. RCT-3 and
  // RCT-4 do, as their reversals are deleted or at another tenant. RCT-B falls with cancelled
  // document B, but RCT-5 names B as a manual receipt and is kept.
  const rows = [
    { id: 'kept', bill_no: `${prefix}1` },
    { id: 'undone', bill_no: `${prefix}2` },
    { id: 'what undid it', bill_no: `${reversePrefix}2` },
    { id: 'undone by a deleted row', bill_no: `${prefix}3` },
    { id: 'the deleted row', bill_no: `${reversePrefix}3`, is_deleted: true },
    { id: 'undone at another tenant', bill_no: `${prefix}4` },
    { id: 'there', bill_no: `${reversePrefix}4`, tenant_id: 'b' },
    { id: 'with a sale', bill_no: `${prefix}A`, reference_no: 'A' },
    { id: 'with a cancelled one', bill_no: `${prefix}B`, reference_no: 'B' },
    { id: 'likewise', bill_no: `${prefix}C`, reference_no: 'C', reference_type: otherType },
    { id: 'with a restored one', bill_no: `${prefix}D`, reference_no: 'D' },
    { id: 'by itself', bill_no: `${prefix}5`, reference_no: 'B', reference_type: 'manual_receipt' },
  ]
  // The row is spread last, so its own tenant or reference type wins over the defaults.
  return rows.map((row) => ({ tenant_id: TENANT, reference_type: type, ...row }))
}

const standingMoney = [
  'by itself',
  'kept',
  'undone at another tenant',
  'undone by a deleted row',
  'with a restored one',
  'with a sale',
]
/**
 * Expenses are stored without reference columns, so a cancelled document can't take them along and
 * two more rows stand.
 */
const standing: readonly (readonly [SyncTableName, readonly string[]])[] = [
  ...documentTables.map((table) => [table, ['restored', 'stands']] as const),
  ...lineTables.map((table) => [table, ['line of A', 'line of D']] as const),
  ['receipts', standingMoney],
  ['payments', standingMoney],
  ['expenses', [...standingMoney, 'likewise', 'with a cancelled one'].sort()],
]

test.each(standing)('%s in force are the same in SQL and in memory', async (table, ids) => {
  const inForce = buildEffectiveBusinessSql({ table, alias: 'h', tenantId: TENANT })
  // The money rows carry no is_latest, so the filter is left out for their tables.
  const isLatest = ['receipts', 'payments', 'expenses'].includes(table) ? '' : 'AND h.is_latest = 1'
  const sql = `SELECT h.id FROM ${table} h
    WHERE h.tenant_id = ? AND h.is_deleted = 0 ${isLatest} AND ${inForce} ORDER BY h.id`
  const found = (await fetchSqlRows(shop, sql, [TENANT])).map(({ id }) => id)
  const records = await readEffectiveRows(shop, { table, tenantId: TENANT })
  expect(found).toEqual(ids)
  // Sorted here because the expected ids are in order, as the SQL returns them.
  expect(records.map(({ id }) => id).sort()).toEqual(ids)
})

test('what is no document is refused', () => {
  const ask = () => buildEffectiveBusinessSql({ table: 'products', alias: 'p', tenantId: TENANT })
  expect(ask).toThrow('products holds neither documents nor their lines')
})
