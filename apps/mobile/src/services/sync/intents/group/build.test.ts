/*
 * Runs hand-made conflicts through buildPendingIntentsAsync and checks which of them come back as
 * one intent, under which key and in what order. Each test opens its own database, and the local
 * rows are stored before the call, since grouping reads them to learn how an order is settled and
 * what a refused row belongs to. An id such as gone, which is not stored, plays a row that this
 * device lacks.
 */
import { buildRejectedMutationConflict, type SyncConflict } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, it } from 'vitest'
import { openTestDatabase, storeRows } from '../../../../database/testDatabase'
import { buildPendingIntentsAsync } from './build'

const ofTenant = { tenant_id: 't', shop_id: 's' }

let database: Database
beforeEach(async () => {
  database = await openTestDatabase()
})

/**
 * No local record is given, so the tenant in the key comes from serverHead: SO1 yields
 * orderBill:sales_orders:t:SO1.
 */
function overtaken(billNo: string, recordId: string, status = 'completed'): SyncConflict {
  return {
    type: 'causality_conflict',
    table: 'sales_orders',
    entityType: 'order',
    entityKey: { field: 'bill_no', value: billNo },
    recordId,
    serverHead: { tenant_id: 't', status },
  }
}

function refused(table: string, recordId: string): SyncConflict {
  const code = 'E_SYNC_PERMISSION_DENIED'
  return buildRejectedMutationConflict({ table, recordId, operation: 'update', code })
}

describe('conflicts are settled together', () => {
  it('for one order, in the way that keeps most of it', async () => {
    const version = { ...ofTenant, bill_no: 'SO1', sequence: 2, event_type: 'modified' }
    await storeRows(database, {
      sales_orders: [{ ...version, id: 'paid' }],
      settlement_allocations: [{ ...ofTenant, order_table: 'sales_orders', order_bill_no: 'SO1' }],
    })
    // SO2 stands between the two for SO1, so the last one must join the first without changing the
    // order.
    const conflicts = [
      overtaken('SO1', 'gone', 'cancelled'),
      overtaken('SO2', 'other'),
      overtaken('SO1', 'paid'),
    ]
    const [first, second, ...others] = await buildPendingIntentsAsync(database, conflicts)
    expect(others).toEqual([])
    // One conflict sets one kind flag, so two flags show that both kinds were met;
    // linkedSettlement ranks higher and decides kind and scope.
    expect(first).toMatchObject({
      kind: 'linkedSettlement',
      aggregateKey: 'orderBill:sales_orders:t:SO1',
      conflictKeys: [
        'causality_conflict:sales_orders:gone',
        'causality_conflict:sales_orders:paid',
      ],
      localFacts: { mergedTerminalCancelKind: true, mergedLinkedSettlementKind: true },
      dirtyScope: { kind: 'linkedSettlement', billNo: 'SO1' },
    })
    expect(second).toMatchObject({ kind: 'order', dirtyScope: { billNo: 'SO2' } })
  })

  it('for one partner, whether refused or entered twice', async () => {
    const twice: SyncConflict = {
      type: 'unique_constraint_merge',
      table: 'suppliers',
      localId: 'li',
      serverRecord: { id: 'server' },
    }
    // Both name the local row li, and table and local id alone make up the key. The facts of the
    // refusal must survive though it comes second.
    const [intent, ...others] = await buildPendingIntentsAsync(database, [
      twice,
      refused('suppliers', 'li'),
    ])
    expect(others).toEqual([])
    const localFacts = { isRejectedMutation: true, rejectedOperation: 'update' }
    expect(intent).toMatchObject({ kind: 'lww', aggregateKey: 'lww:suppliers:li', localFacts })
  })

  it('with the product or order that the refused row itself names', async () => {
    await storeRows(database, {
      product_skus: [
        { ...ofTenant, id: 'red', business_id: 'sku', product_business_id: 'shirt' },
        { ...ofTenant, id: 'blue', business_id: 'sku2', product_business_id: 'shirt' },
      ],
      sales_orders: [{ ...ofTenant, id: 'order', bill_no: 'SO1' }],
    })
    // Red and blue both name shirt and share one intent; gone has no local row to name its order
    // and stays under its record id.
    const intents = await buildPendingIntentsAsync(database, [
      refused('product_skus', 'red'),
      refused('product_skus', 'blue'),
      refused('sales_orders', 'order'),
      refused('sales_orders', 'gone'),
    ])
    expect(intents.map(({ aggregateKey }) => aggregateKey)).toEqual([
      'product:product_skus:t:shirt->shirt',
      'orderBill:sales_orders:t:SO1',
      'lww:sales_orders:gone',
    ])
  })
})
