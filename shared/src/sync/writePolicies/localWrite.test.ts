/*
 * Checks which user writes the device accepts and with which message it refuses the rest. The
 * cases start from a sound order or stock movement, change a field or two and pass the result
 * through one helper to the validator. Later cases swap the mode, the operation or the context
 * instead of the record. The last group covers rows of another shop, which pass only as the far
 * end of a transfer or when a product's deletion zeroes its stock.
 */
import { describe, expect, it } from 'vitest'
import {
  type LocalSyncWriteContext,
  type LocalSyncWriteOptions,
  validateLocalSyncWriteRecord,
} from './localWrite'
import { collectDeleteInducedBatchEvidence } from './zeroing'

/**
 * Takes a single digit, as the first group must have eight characters. The 4 and the 8 that open
 * the third and fourth groups satisfy the validator's UUID pattern.
 */
const id = (digit: number) => `${digit}0000000-0000-4000-8000-000000000000`
const [tenantId, shopId, otherShopId, userId, otherUserId] = [1, 2, 3, 4, 5].map(id)

/**
 * Holds no sales.void, which the refusal of a cancelled order below relies on.
 */
const context = {
  tenantId,
  shopId,
  userId,
  permissions: ['sales.create', 'goods.inventory_check.create', 'goods.inventory_transfer.create'],
}
const order = {
  id: id(6),
  tenantId,
  shopId,
  billNo: 'SAL-1',
  sequence: 1,
  eventType: 'created',
  isLatest: true,
  eventId: id(7),
  billDate: 1_772_352_000_000,
  operatedBy: userId,
}
/**
 * Belongs to the other shop on purpose, so it passes only through the transfer exception.
 */
const movement = {
  id: id(6),
  tenantId,
  shopId: otherShopId,
  type: 'transfer_in',
  quantity: 3,
  referenceType: 'inventory_transfer',
}

/**
 * Given options replace the default as a whole: passing {} means a write without any context.
 */
const write = (table: string, record: object, options: LocalSyncWriteOptions = { context }) =>
  validateLocalSyncWriteRecord(table, { ...record }, options)

it('a sound order of the user passes', () => {
  expect(() => write('sales_orders', order)).not.toThrow()
  // Blank text counts as no value: the customer id is trimmed to nothing before the UUID check.
  expect(() => write('sales_orders', { ...order, customerId: ' ', cancelledBy: '' })).not.toThrow()
})

it.each([
  [{ customerId: 12345 }, 'Invalid UUID in customerId: 12345'],
  [{ billDate: 'yesterday' }, 'Invalid date in billDate: yesterday'],
  [{ billDate: ' ' }, 'Invalid date in billDate:  '],
  [{ billDate: new Date(Number.NaN) }, 'Invalid date in billDate: Invalid Date'],
  [{ tenantId: id(9) }, 'Tenant mismatch in sales_orders'],
  [{ shopId: undefined }, 'Missing shopId in sales_orders'],
  [{ shopId: ' ' }, 'Missing shopId in sales_orders'],
  [{ shopId: otherShopId }, 'Shop mismatch in sales_orders'],
  [
    { operatedBy: otherUserId },
    'Permission denied for sales_orders: operatedBy must match authenticated user',
  ],
  [{ eventType: 'cancelled' }, 'Permission denied for sales_orders: requires ["sales.void"]'],
])('an order with %o is refused', (change, message) => {
  // An Error object makes the whole message count, where a plain string would match a part of it.
  expect(() => write('sales_orders', { ...order, ...change })).toThrow(new Error(message))
})

it('a record that is no sound record of its table is refused with every issue', () => {
  // Two faults, the missing event id and the sequence 0, must give exactly two issues; the mapped
  // array only fixes that length.
  expect(() => write('sales_orders', { ...order, eventId: undefined, sequence: 0 })).toThrow(
    expect.objectContaining({ issues: [{}, {}].map(() => expect.anything()) }),
  )
})

it('users never write what only the server may, and only with their rights', () => {
  // The empty record doesn't matter, because the table is refused before the record is parsed.
  expect(() => write('tenants', {})).toThrow('Local sync write denied for tenants: push_denied')
  expect(() => write('nowhere', {})).toThrow('Local sync write denied for nowhere: unknown_table')
  // Without a context the tenant, shop and signature checks are skipped, and the write still fails
  // for want of permissions.
  expect(() => write('sales_orders', order, {})).toThrow(
    'Permission denied for sales_orders: permissions are required for user writes',
  )
})

it('what the server confirmed or a repair does passes unchecked, an unknown mode never', () => {
  expect(() => write('tenants', {}, { mode: 'localOnly' })).not.toThrow()
  expect(() => write('tenants', {}, { mode: 'systemReconcile' })).not.toThrow()
  expect(() => write('sales_orders', order, { context, mode: 'trusted' })).toThrow(
    'Unsupported local sync write mode: trusted',
  )
})

it("the next version retires a colleague's latest one, but deletes it only by right", () => {
  // Somebody else's order and a cashier without any rights: only the exemption for retired
  // versions can let this through.
  const colleagues = { ...order, operatedBy: otherUserId, isLatest: false }
  const cashier = { context: { ...context, permissions: [] }, operation: 'update' } as const
  expect(() => write('sales_orders', colleagues, cashier)).not.toThrow()
  // The deletion mark ends the exemption, so the signature check runs again; below, the operation
  // "create" does the same.
  expect(() => write('sales_orders', { ...colleagues, isDeleted: true }, cashier)).toThrow(
    'operatedBy must match authenticated user',
  )
  expect(() => write('sales_orders', colleagues, { ...cashier, operation: 'create' })).toThrow(
    'operatedBy must match authenticated user',
  )
})

describe('rows of another shop', () => {
  it('pass at the other end of a transfer', () => {
    expect(() => write('stock_movements', movement)).not.toThrow()
    expect(() => write('stock_movements', { ...movement, type: 'purchase' })).toThrow(
      'Shop mismatch in stock_movements',
    )
  })

  it('pass when they zero the stock of a product deleted in the same batch', () => {
    const check = { ...order, billNo: 'CHK-1', shopId: otherShopId }
    const deletion = collectDeleteInducedBatchEvidence({
      products: { updated: [{ businessId: id(8), isDeleted: true }] },
    })
    // The rights are split: deleting the product is allowed in the acting shop, the stock check in
    // the shop whose stock is zeroed.
    const permissionsByShop = {
      [String(shopId)]: ['goods.product.delete'],
      [String(otherShopId)]: ['goods.inventory_check.create'],
    }
    const zero = (rights: LocalSyncWriteContext, deleteInducedBatchEvidence?: typeof deletion) =>
      write('inventory_checks', check, {
        context: { ...context, ...rights },
        deleteInducedBatchEvidence,
      })

    // The refusals follow the validator's order: rights by shop, then the deleted products of the
    // batch, then the verdict on both.
    expect(() => zero({ permissionsByShop }, deletion)).not.toThrow()
    expect(() => zero({}, deletion)).toThrow('requires permissionsByShop')
    expect(() => zero({ permissionsByShop })).toThrow('requires soft-deleted products')
    expect(() => zero({ permissionsByShop: {} }, deletion)).toThrow(
      'requires goods.product.delete on acting shop',
    )
  })
})
