/*
 * Pins down which permissions a write needs, by table, operation and the content of the record.
 * Most cases go through one helper that turns a decision into text, so a refusal and a list of
 * rights can stand in the same table. The later tests take up cases where the content decides
 * between two rights, then sweep the whole manifest for writes that ask for nothing. The last one
 * covers tables that are closed to pushes.
 */
import { describe, expect, it } from 'vitest'
import { getOrderedSyncManifestTables } from '../tables/manifest'
import {
  canPerformSyncWrite,
  resolveSyncTableAccess,
  resolveSyncWritePermission,
  type SyncWriteOperation,
} from './writePolicy'

/**
 * Joins the accepted rights with ' | ', any one of which is enough, or gives the reason of the
 * denial. The order of the rights counts, because the texts are compared whole.
 */
function needs(table: string, operation: SyncWriteOperation, record = {}): string {
  const decision = resolveSyncWritePermission({ table, operation, record })
  return decision.allowed ? decision.requiredPermissions.join(' | ') : decision.denyReason
}

describe('the right to write', () => {
  // Several rows differ in one field only, to show what moves the decision. A modified sales order
  // needs sales.create, and with paid_amount in it sales.final_payment will do as well; a
  // paidAmount of null on an exchange has the same effect, so the presence of the field counts and
  // not its value. The reference type 'constructor' must find no policy although every plain
  // object inherits a property of that name.
  it.each<[string, SyncWriteOperation, Record<string, unknown>, string]>([
    ['customers', 'create', {}, 'customer.create'],
    ['customers', 'update', {}, 'customer.edit'],
    ['customers', 'update', { is_deleted: true }, 'customer.delete'],
    [
      'customers',
      'update',
      { syncWriteAction: 'customer_create_flow_restore' },
      'customer.create | customer.edit',
    ],
    ['colors', 'create', {}, 'goods.spec_master.create | goods.purchase.create | sales.create'],
    ['suppliers', 'delete', {}, 'goods.purchase.manage_supplier'],
    ['sales_drafts', 'update', {}, 'sales_draft_immutable'],
    ['sales_drafts', 'update', { isDeleted: true }, 'sales.create'],

    ['products', 'delete', {}, 'no_policy'],
    ['products', 'update', { eventType: 'deleted' }, 'goods.product.delete'],
    ['products', 'update', { status: ' disabled ' }, 'goods.product.disable'],
    ['products', 'update', {}, 'goods.product.edit | goods.purchase.create'],
    ['product_skus', 'create', {}, 'goods.product.create | goods.purchase.create | sales.create'],
    [
      'product_suppliers',
      'update',
      { eventType: 'archived' },
      'goods.product.edit | goods.purchase.create | goods.product.delete',
    ],

    ['sales_orders', 'create', { eventType: 'created' }, 'sales.create'],
    ['sales_orders', 'update', { eventType: 'modified' }, 'sales.create'],
    [
      'sales_orders',
      'update',
      { eventType: 'modified', paid_amount: 5 },
      'sales.create | sales.final_payment',
    ],
    ['sales_order_details', 'update', { eventType: 'cancelled' }, 'sales.void'],
    [
      'sales_exchanges',
      'update',
      { eventType: 'modified', paidAmount: null },
      'sales.return | sales.final_payment',
    ],
    ['purchase_returns', 'create', {}, 'goods.purchase.void'],

    ['receipts', 'create', { referenceType: 'sales' }, 'sales.create'],
    ['receipts', 'create', {}, 'sales.final_payment'],
    ['payments', 'create', { referenceType: 'deposit_cancellation' }, 'customer.recharge'],
    ['stock_movements', 'create', {}, 'no_policy'],
    ['stock_movements', 'create', { referenceType: 'constructor' }, 'no_policy'],
    [
      'partner_ar_flows',
      'create',
      { referenceType: 'adjustment', partnerType: 'customer' },
      'customer.create',
    ],
    [
      'partner_ar_flows',
      'create',
      { referenceType: 'opening_balance_correction', partnerType: 'customer' },
      'customer.edit',
    ],
    ['receipts', 'create', { referenceType: 'opening_balance_correction' }, 'no_policy'],
    [
      'settlement_allocations',
      'create',
      { orderTable: 'sales_orders' },
      'sales.create | sales.final_payment',
    ],
    [
      'settlement_allocations',
      'create',
      { orderTable: 'purchase_orders' },
      'goods.purchase.create',
    ],
    ['settlement_allocations', 'create', { orderTable: 'purchase_returns' }, 'no_policy'],
    [
      'operation_logs',
      'create',
      { action: ' update_product ' },
      'goods.product.edit | goods.purchase.create',
    ],
    [
      'operation_logs',
      'create',
      { module: 'customers', operationType: 'delete' },
      'customer.delete',
    ],
    ['operation_logs', 'create', { action: 'login' }, 'no_policy'],
  ])('%s: %s %o', (table, operation, record, needed) => {
    expect(needs(table, operation, record)).toBe(needed)
  })

  it('goods that are off sale already are changed like others', () => {
    // The record says inactive in both calls below, so only the list of changed fields can tell
    // them apart.
    const write = {
      table: 'products',
      operation: 'update',
      record: { status: 'inactive' },
    } as const
    const needed = (changes: readonly string[]) =>
      resolveSyncWritePermission({ ...write, changes }).requiredPermissions
    // A new cost price leaves the status alone and stays an ordinary update, open to buyers.
    expect(needed(['costPrice'])).toContain('goods.purchase.create')
    // Naming status among the changes makes the same record a disable, with a single right for it.
    expect(needed(['status'])).toEqual(['goods.product.disable'])
  })

  it('a payment right does not reach the lines of an order', () => {
    // The same content on the sales_orders header would also accept sales.final_payment.
    const record = { eventType: 'modified', paidAmount: 5 }
    expect(needs('sales_order_details', 'update', record)).toBe('sales.create')
  })

  it('a document is not voided under the name of a payment', () => {
    // Taken alone, this content lets a sales order through with the payment right; each call below
    // adds one sign of a void to it.
    const payment = { eventType: 'modified', paidAmount: 5 }
    // A cancelled status, a cancellation time and a deletion mark each outweigh the event type
    // 'modified'. The last call is a create, so the operation makes no difference either.
    expect(needs('sales_orders', 'update', { ...payment, status: 'cancelled' })).toBe('sales.void')
    expect(needs('sales_orders', 'update', { ...payment, cancelledAt: 1 })).toBe('sales.void')
    expect(needs('sales_orders', 'create', { ...payment, isDeleted: true })).toBe('sales.void')
  })

  it('asks for a right wherever it allows a write', () => {
    // Goes over the tables of the manifest, so one added there is covered without a change here.
    // The writes carry no record, so the policies have to cope with its absence.
    const writes = getOrderedSyncManifestTables().flatMap((table) =>
      (['create', 'update', 'delete'] as const).map((operation) => ({ table, operation })),
    )
    // A denied write is left out; only one that is allowed with an empty list of rights would be
    // reported.
    const openToAll = writes.filter((write) => {
      const { allowed, requiredPermissions } = resolveSyncWritePermission(write)
      return allowed && requiredPermissions.length === 0
    })
    expect(openToAll).toEqual([])
  })

  it('nobody pushes what only the server or the device itself writes', () => {
    // Even the wildcard right must fail, because these tables are refused before any permission is
    // compared.
    for (const table of ['tenants', 'sessions', 'constructor']) {
      expect(canPerformSyncWrite(['*'], { table })).toBe(false)
    }
    // Both are closed, but a caller can tell a table it knows from a name it has never heard of.
    expect(resolveSyncTableAccess('sessions')).toMatchObject({ known: true, writable: false })
    expect(resolveSyncTableAccess('constructor')).toMatchObject({ known: false, writable: false })
  })
})
