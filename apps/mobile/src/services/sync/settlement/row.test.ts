/*
 * Checks which ledger row prepareSettlementAllocationRow builds and which input it refuses. The
 * helper supplies a valid payment for a purchase order, and each test changes one thing about it
 * or about the order's version. Nothing is saved: records are only prepared, and their raw values
 * or the error are examined.
 */
import { beforeAll, describe, expect, it } from 'vitest'
import { recordsOf } from '../../../database/models'
import { openTestDatabase } from '../../../database/testDatabase'
import { prepareSettlementAllocationRow, type SettlementAllocationInput } from './row'

let database: Awaited<ReturnType<typeof openTestDatabase>>
// One database serves all tests, since none of them writes to it.
beforeAll(async () => {
  database = await openTestDatabase()
})

/**
 * The first argument changes the input, the second the raw columns of the order's version. The
 * blanks around PAY-1 are deliberate: the row must have the number without them.
 */
function prepare(changes: Partial<SettlementAllocationInput> = {}, event: object = {}) {
  const version = { bill_no: 'PO1', sequence: 2, event_id: 'event', ...event }
  return prepareSettlementAllocationRow({
    database,
    tenantId: 'tenant',
    shopId: 'shop',
    orderTable: 'purchase_orders',
    orderBillNo: 'PO1',
    orderEvent: recordsOf(database, 'purchase_orders').prepareCreateFromDirtyRaw(version),
    sourceBillNo: ' PAY-1 ',
    action: 'allocate',
    amount: 10,
    ...changes,
  })
}

describe('a settlement', () => {
  it('stands on the version of the order that it was counted towards', () => {
    // The direction comes from the table, sequence and event id come from the version, and an
    // operator that was not given is stored as null.
    expect(prepare()._raw).toMatchObject({
      direction: 'payment',
      source_bill_no: 'PAY-1',
      order_sequence: 2,
      order_event_id: 'event',
      origin: 'client',
      operated_by: null,
    })
    // The same input on another table gives the other direction, though the caller passes none.
    expect(prepare({ orderTable: 'sales_exchanges' }).direction).toBe('receipt')
  })

  // The optional third value changes the version. A sequence of 1.5 is a number but no valid
  // position, and a bill number of blanks counts as missing.
  it.each<[string, Partial<SettlementAllocationInput>, object?]>([
    ['purchase_returns does not carry linked', { orderTable: 'purchase_returns' }],
    ['allocate amount must be positive, got 0', { amount: 0 }],
    ['cancel amount must be negative, got 10', { action: 'cancel' }],
    ['header event for PO1 has no valid sequence', {}, { sequence: 1.5 }],
    ['header event bill PO2 does not match PO1', {}, { bill_no: 'PO2' }],
    ['sourceBillNo is required for PO1', { sourceBillNo: ' ' }],
  ])('is refused: %s', (message, changes, event) => {
    expect(() => prepare(changes, event)).toThrow(`[settlement_allocations] ${message}`)
  })
})
