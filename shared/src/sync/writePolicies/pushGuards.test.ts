/*
 * Calls the guards that judge a pushed record and compares the result or message each returns. The
 * cases go from tenant to shop to the user's right and signature, and each guard is called on its
 * own with plain objects, so no order of calls is needed. Two exceptions get tests of their own: a
 * stocktake of another shop that clears a deleted product, and the retirement of a colleague's
 * document version.
 */
import { describe, expect, it } from 'vitest'
import {
  evaluateDocumentShopPushGuard,
  evaluateShopPushGuard,
  evaluateSyncWritePermissionGuard,
  evaluateTenantPushGuard,
} from './pushGuards'

describe('a pushed record belongs to the tenant who pushes it', () => {
  // The third column is the tenant of the stored row, the last the field that gets the blame, with
  // undefined for a pass. A record without a tenant passes, but a matching one is still refused
  // when the stored row belongs to T2.
  it.each([
    ['customers', { tenantId: 'T1' }, undefined, undefined],
    ['customers', {}, undefined, undefined],
    ['customers', { tenant_id: 'T2' }, undefined, 'tenantId'],
    ['customers', { tenantId: 'T1' }, 'T2', 'tenantId'],
    ['tenants', { id: 'T2' }, undefined, 'id'],
  ])('%s %o, stored row of %s', (table, record, existingRowTenantId, field) => {
    const result = evaluateTenantPushGuard({ table, record, tenantId: 'T1', existingRowTenantId })
    expect(result).toEqual(
      field === undefined
        ? { ok: true }
        : {
            ok: false,
            code: 'E_SYNC_TENANT_MISMATCH',
            message: `Tenant mismatch in ${table}`,
            field,
          },
    )
  })
})

describe('a pushed record belongs to the shop it is pushed for', () => {
  const transfer = { shopId: 'S2', type: 'transfer_out', referenceType: 'inventory_transfer' }

  // The last column is the expected message, undefined for a pass. ' S1 ' matches once trimmed,
  // the number 1 counts as no shop at all, and customers may name any shop because the guard does
  // not cover that table.
  it.each([
    ['receipts', { shop_id: ' S1 ' }, undefined],
    ['receipts', { shopId: 1 }, 'Missing shopId in receipts'],
    ['receipts', { shopId: 'S2' }, 'Shop mismatch in receipts'],
    ['customers', { shopId: 'S2' }, undefined],
    ['stock_movements', transfer, undefined],
    ['stock_movements', { ...transfer, type: 'sale' }, 'Shop mismatch in stock_movements'],
  ])('%s %o', (table, record, message) => {
    // The transfer exception is switched on for all rows, so the stock movement of type 'sale'
    // shows that the flag alone opens nothing.
    const push = { table, record, requestShopId: 'S1', allowCrossShopTransfer: true }
    const result = evaluateShopPushGuard(push)
    expect(result.ok ? undefined : result.message).toBe(message)
  })

  it('a line always names its shop, a header may leave it out', () => {
    // An empty record leaves isDetailTable as the only difference that matters between the two
    // pushes.
    const push = { record: {}, requestShopId: 'S1', hasBillNo: true }
    const header = { ...push, table: 'sales_orders', isDetailTable: false }
    const line = { ...push, table: 'sales_order_details', isDetailTable: true }
    expect(evaluateDocumentShopPushGuard(header).ok).toBe(true)
    expect(evaluateDocumentShopPushGuard(line).ok).toBe(false)
  })

  it('the stocktake of another shop passes when it clears a product deleted in the same push', () => {
    const batchEvidence = {
      softDeletedProductBusinessIds: new Set(['P1']),
      skuToProductBusinessId: {},
      inventoryCheckBillNos: new Set(['IC1']),
    }
    const push = {
      table: 'inventory_checks',
      record: { shopId: 'S2', billNo: 'IC1' },
      requestShopId: 'S1',
      hasBillNo: true,
      isDetailTable: false,
    }
    // The rights are split on purpose: deleting is needed in S1, where the push is made, and
    // creating a stocktake in S2, whose stock is cleared.
    const permissionsByShop = { S1: ['goods.product.delete'], S2: ['goods.inventory_check.create'] }
    const allowed = { ...push, deleteInduced: { batchEvidence, permissionsByShop } }
    const withoutRight = { ...push, deleteInduced: { batchEvidence, permissionsByShop: {} } }
    // Both guards hand a foreign shop to the same check, so they have to agree on all three
    // outcomes.
    for (const guard of [evaluateShopPushGuard, evaluateDocumentShopPushGuard]) {
      expect(guard(allowed)).toEqual({ ok: true })
      expect(guard(withoutRight)).toMatchObject({ code: 'E_SYNC_PERMISSION_DENIED' })
      // Without evidence the row is an ordinary shop mismatch; the permission error above appears
      // only once the row has qualified as zeroing.
      expect(guard(push)).toMatchObject({ code: 'E_SYNC_SHOP_MISMATCH' })
    }
  })
})

describe('a pushed change is allowed to its user and signed by them', () => {
  // U1 may take final payments but not create sales, which is why an empty sales order is refused
  // below.
  const push = { operation: 'update', permissions: ['sales.final_payment'], userId: 'U1' } as const

  // An empty cancelledBy counts as unsigned and passes, while operatedBy 'U2' is refused although
  // the right to the table is there.
  it.each([
    ['tenants', {}, 'Push denied for tenants: push_denied'],
    ['sales_orders', {}, 'Permission denied for sales_orders: requires ["sales.create"]'],
    ['receipts', { operatedBy: 'U1', cancelledBy: '' }, undefined],
    [
      'receipts',
      { operatedBy: 'U2' },
      'Permission denied for receipts: operatedBy must match authenticated user',
    ],
  ])('%s %o', (table, record, message) => {
    const result = evaluateSyncWritePermissionGuard({ ...push, table, record })
    expect(result.ok ? undefined : result.message).toBe(message)
  })

  it("whoever takes the final payment may retire a colleague's version, and only that", () => {
    // Snake case and the text '100.00' stand against camel case and the number 100 in the pushed
    // record; the two must still count as the same version.
    const storedRow = {
      event_id: 'E1',
      bill_no: 'SO1',
      operated_by: 'U2',
      final_amount: '100.00',
      is_latest: true,
    }
    const record = {
      eventId: 'E1',
      billNo: 'SO1',
      operatedBy: 'U2',
      finalAmount: 100,
      isLatest: false,
    }
    // The successor proves the retirement by sharing the bill number and naming E1 as the version
    // before it.
    const next = { billNo: 'SO1', prevEventId: 'E1' }
    const judge = (changes: object, acceptedRecords: readonly (typeof next)[]) =>
      evaluateSyncWritePermissionGuard({
        ...push,
        table: 'sales_orders',
        record: { ...record, ...changes },
        retirement: { storedRow, acceptedRecords },
      }).ok

    // Only this call meets all conditions. The others each break one: no successor, a successor of
    // E2, a changed amount, or a version that stays the latest. They then fall back to the
    // ordinary check, which U1 fails.
    expect(judge({}, [next])).toBe(true)
    expect(judge({}, [])).toBe(false)
    expect(judge({}, [{ ...next, prevEventId: 'E2' }])).toBe(false)
    expect(judge({ finalAmount: 90 }, [next])).toBe(false)
    expect(judge({ isLatest: true }, [next])).toBe(false)
  })
})
