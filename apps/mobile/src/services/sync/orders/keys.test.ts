/*
 * Checks how rows and bill numbers lead to documents. Each row is prepared on a test database that
 * is opened anew for each test, turned into keys and compared as "table:tenant:number" text. Bill
 * numbers are also tried alone, since their prefix is asked before the kind of movement.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, it } from 'vitest'
import { openTestDatabase } from '../../../database/testDatabase'
import {
  collectOrderAggregateKeysFromRecords,
  orderAggregateKeyId,
  orderTableFromBillNo,
} from './keys'

let database: Database
beforeEach(async () => {
  database = await openTestDatabase()
})

describe('a row belongs to', () => {
  // "X-7" has no known prefix, but as the only number it may be placed by its reference type.
  // "X1,X2" are two, so "sales" is ignored and neither gets a key.
  it.each<{ document: string; table: string; row: object; keys: readonly string[] }>([
    {
      document: 'the document whose line it is',
      table: 'sales_order_details',
      row: { bill_no: 'SO1' },
      keys: ['sales_orders:t:SO1'],
    },
    {
      document: 'none without a tenant',
      table: 'sales_orders',
      row: { bill_no: 'SO1', tenant_id: '' },
      keys: [],
    },
    {
      document: 'the document that moved the goods',
      table: 'stock_movements',
      row: { reference_no: 'TRF-1', reference_type: 'inventory_transfer' },
      keys: ['inventory_transfers:t:TRF-1'],
    },
    {
      document: 'a document without a known prefix, by the kind of movement',
      table: 'stock_movements',
      row: { reference_no: 'X-7', reference_type: 'inventory_transfer_cancellation' },
      keys: ['inventory_transfers:t:X-7'],
    },
    {
      document: 'none when it is opening stock',
      table: 'stock_movements',
      row: { reference_no: 'shirt', reference_type: 'product_init' },
      keys: [],
    },
    {
      document: 'every document that a payment settles',
      table: 'payments',
      row: { bill_no: 'PMT-PAY-1', reference_no: 'PO1,PR2' },
      keys: ['purchase_orders:t:PO1', 'purchase_returns:t:PR2'],
    },
    {
      document: 'none of several that only a kind of movement could tell',
      table: 'receipts',
      row: { bill_no: 'RCT-REC-1', reference_no: 'X1,X2', reference_type: 'sales' },
      keys: [],
    },
    {
      document: 'none when money was paid in advance',
      table: 'receipts',
      row: { bill_no: 'RCT-REC-1', reference_no: 'REC-1', reference_type: 'manual_receipt' },
      keys: [],
    },
  ])('$document', ({ table, row, keys }) => {
    // The row is spread last, so that its own empty `tenant_id` can replace "t".
    const record = database.get(table).prepareCreateFromDirtyRaw({ tenant_id: 't', ...row })
    // The same record goes in twice, yet each key is expected once.
    const found = collectOrderAggregateKeysFromRecords([record, record])
    expect(found.map(orderAggregateKeyId)).toEqual(keys)
  })
})

// Case and outer spaces don't matter, but the prefix must come first: "RCT-SO1" merely contains
// one.
it.each([
  [' so123', 'sales_orders'],
  ['TRF0001', 'inventory_transfers'],
  ['pr-9', 'purchase_returns'],
  ['RCT-SO1', undefined],
  ['', undefined],
])('the number "%s" tells its kind of document', (billNo, table) => {
  expect(orderTableFromBillNo(billNo)).toBe(table)
})
