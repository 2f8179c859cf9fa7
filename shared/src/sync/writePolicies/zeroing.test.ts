/*
 * Tests the exception that lets a push touch another shop's stock when it deletes a product. The
 * parts are tried in the order they build on each other: the rights per shop, the shape of a
 * zeroing row, the evidence gathered from a batch, and the verdict that combines all three. The
 * last tests cover the remark on the automatic stocktake and the plan that says which SKUs go to
 * zero in which shop. One permission map is shared by the tests of rights and of verdicts.
 */
import { describe, expect, it } from 'vitest'
import {
  buildDeleteInducedInventoryCheckRemark,
  buildPermissionsByShopFromAuthShops,
  collectDeleteInducedBatchEvidence,
  collectDeleteInducedBatchEvidenceFromLocalBatch,
  evaluateDeleteInducedCrossShopBypass,
  evaluateDeleteInducedZeroingAuthz,
  isDeleteInducedInventoryCheckRemark,
  isDeleteInducedZeroingShape,
  mergeDeleteInducedSkuProductLinks,
} from './zeroing'
import { planDeleteInducedInventoryZeroing } from './zeroingPlan'

/**
 * Neither shop has both rights, so a test that mixes up the acting and the target shop fails.
 */
const permissionsByShop = {
  here: ['goods.product.delete'],
  there: ['goods.inventory_check.create'],
}

describe('rights', () => {
  it('deleting needs a right where the user works, zeroing one in every shop that holds stock', () => {
    const ask = (actingShopId: string, ...targetShopIds: string[]) =>
      evaluateDeleteInducedZeroingAuthz({ actingShopId, targetShopIds, permissionsByShop })

    // The empty target id is skipped; otherwise it would be reported as a shop without the right.
    expect(ask('here', 'there', '')).toEqual({ ok: true })
    // The target right is present here, so what is missing is the right to delete in the acting
    // shop.
    expect(ask('there', 'there')).toMatchObject({
      missingShopIds: ['there'],
      missingPermission: 'goods.product.delete',
    })
    // 'here' may delete but not create a stocktake, so it fails as a target. Shops are listed in
    // the order they were first named, and 'unknown' appears once though it was asked twice.
    expect(ask('here', 'there', 'unknown', 'here', 'unknown')).toMatchObject({
      missingShopIds: ['here', 'unknown'],
      missingPermission: 'goods.inventory_check.create',
    })
  })

  it('a super administrator may do everything in the shops known and the one worked in', () => {
    // S2 has no role and must end up with an empty list, not be left out.
    const shops = [{ id: 'S1', role: { permissions: ['sales.view'] } }, { id: 'S2' }]
    expect(
      buildPermissionsByShopFromAuthShops({ isSuperAdmin: true, shops, ensureShopIds: ['S3'] }),
    ).toEqual({ S1: ['*'], S2: ['*'], S3: ['*'] })
    // S3 is added only for the super administrator; for others a shop they do not belong to gets
    // no entry.
    expect(
      buildPermissionsByShopFromAuthShops({ isSuperAdmin: false, shops, ensureShopIds: ['S3'] }),
    ).toEqual({ S1: ['sales.view'], S2: [] })
  })
})

// The text '0' counts as zero, but null and '' must not, although Number() turns both into 0. A
// missing quantity is no proof that stock is cleared.
it.each([
  ['inventory_checks', {}, true],
  ['inventory_check_details', { actualQuantity: '0' }, true],
  ['inventory_check_details', { actual_quantity: 0 }, true],
  ['inventory_check_details', { actualQuantity: 0.5 }, false],
  ['inventory_check_details', { actualQuantity: null }, false],
  ['inventory_check_details', { actualQuantity: '' }, false],
  ['inventory_check_details', {}, false],
  ['stock_movements', { reference_type: 'inventory_check' }, true],
  ['stock_movements', { referenceType: 'sale' }, false],
  ['receipts', {}, false],
])('a row of %s with %o takes stock to zero: %s', (table, record, isZeroing) => {
  expect(isDeleteInducedZeroingShape(table, record)).toBe(isZeroing)
})

describe('a row of another shop', () => {
  // P1 and P3 are deleted, one by a flag in snake case and one by its event type, while P2 stays.
  // K1 leads to P1 through its SKU row and K2 to P2 through a stocktake line, so only K1 is
  // covered by a deletion.
  const batchEvidence = collectDeleteInducedBatchEvidence({
    products: {
      updated: [{ business_id: 'P1', is_deleted: true }, { businessId: 'P2' }],
      created: [{ businessId: 'P3', eventType: 'deleted' }],
    },
    product_skus: { updated: [{ businessId: 'K1', productBusinessId: 'P1' }] },
    inventory_checks: { created: [{ billNo: 'CHK-1' }] },
    inventory_check_details: {
      created: [{ billNo: 'CHK-2', skuBusinessId: 'K2', productBusinessId: 'P2' }],
    },
  })
  // The record is spread after shopId, so a case can name another shop; without one the row
  // belongs to 'there', where the stocktake right exists.
  const judge = (table: string, record: object, evidence = batchEvidence) =>
    evaluateDeleteInducedCrossShopBypass({
      table,
      record: { shopId: 'there', ...record },
      requestShopId: 'here',
      batchEvidence: evidence,
      permissionsByShop,
    })
  // Valid as it stands: CHK-1 is a stocktake of the batch and K1 belongs to the deleted P1. The
  // refusals below change one of the two at a time.
  const movement = { referenceType: 'inventory_check', referenceNo: 'CHK-1', skuBusinessId: 'K1' }

  it.each([
    ['inventory_checks', {}],
    ['inventory_check_details', { actualQuantity: 0, productBusinessId: 'P3' }],
    ['inventory_check_details', { actualQuantity: 0, skuBusinessId: 'K1' }],
    ['stock_movements', movement],
  ])('passes when it zeroes a product that the batch deletes: %s %o', (table, record) => {
    expect(judge(table, record)).toEqual({ ok: true, bypass: true })
  })

  // K2 is known to the batch, but its product P2 is not deleted, so the link alone is not enough.
  // SAL-1 is no stocktake in the batch.
  it.each([
    ['inventory_check_details', { actualQuantity: 0, skuBusinessId: 'K2' }, 'detail SKU is not'],
    ['stock_movements', { ...movement, referenceNo: 'SAL-1' }, 'movement must reference'],
    ['stock_movements', { ...movement, skuBusinessId: 'K2' }, 'movement SKU is not covered'],
  ])('is refused when the batch does not prove the deletion: %s %o', (table, record, reason) => {
    const refusal = { ok: false, code: 'E_SYNC_SHOP_MISMATCH', field: 'shopId' }
    const message = expect.stringContaining(`Shop mismatch in ${table}: ${reason}`)
    expect(judge(table, record)).toEqual({ ...refusal, message })
  })

  it('is refused when nothing is deleted, and without the right in its shop', () => {
    // A stocktake header names no product, so it depends on the batch deleting something at all;
    // empty evidence therefore refuses it.
    expect(judge('inventory_checks', {}, collectDeleteInducedBatchEvidence())).toMatchObject({
      code: 'E_SYNC_SHOP_MISMATCH',
    })
    // The evidence holds this time, and only the missing entry for 'elsewhere' in the permission
    // map refuses the row.
    expect(judge('inventory_checks', { shopId: 'elsewhere' })).toMatchObject({
      code: 'E_SYNC_PERMISSION_DENIED',
      message:
        'Permission denied for delete-induced zeroing: requires goods.inventory_check.create on shop elsewhere',
    })
  })

  it('gets no exception for anything but zeroing', () => {
    // A bypass of false with ok true is no approval: the shop guards go on to refuse such a row as
    // an ordinary mismatch.
    expect(judge('stock_movements', { referenceType: 'sale' })).toEqual({ ok: true, bypass: false })
    expect(judge('inventory_checks', { shopId: 'here' })).toEqual({ ok: true, bypass: false })
  })

  it('may be covered through a link that only the receiver knows', () => {
    // No row of the batch mentions K9, so the line is refused until a link to a deleted product is
    // supplied.
    const line = { actualQuantity: 0, skuBusinessId: 'K9' }
    expect(judge('inventory_check_details', line).ok).toBe(false)
    const linked = mergeDeleteInducedSkuProductLinks(batchEvidence, { K9: 'P1' })
    expect(judge('inventory_check_details', line, linked)).toEqual({ ok: true, bypass: true })
  })
})

it('a row that is removed from the local batch proves nothing', () => {
  // The record is marked deleted in both runs; only the operation differs. An update sends the
  // mark along as evidence, a delete does not count.
  const write = { table: 'products', record: { businessId: 'P1', isDeleted: true } } as const
  const evidenceOf = (operation: 'update' | 'delete') =>
    collectDeleteInducedBatchEvidenceFromLocalBatch([{ ...write, operation }])
  expect([...evidenceOf('update').softDeletedProductBusinessIds]).toEqual(['P1'])
  expect([...evidenceOf('delete').softDeletedProductBusinessIds]).toEqual([])
})

it('the remark names the first products and marks the check for good', () => {
  const remark = (...productCodes: string[]) =>
    buildDeleteInducedInventoryCheckRemark({ productCodes })
  // Without any codes the prefix remains, and it is the prefix that marks the remark as automatic.
  expect(remark()).toBe('删除自动盘点:')
  // Codes are trimmed, repeats and blanks are dropped, and the first order is kept.
  expect(remark(' A ', 'B', 'A', '')).toBe('删除自动盘点: A,B')
  // Spreading the string gives ten codes of one character each. Eight are named, and the ending
  // counts the 2 left over, not the total of 10.
  expect(remark(...'1234567890')).toBe('删除自动盘点: 1,2,3,4,5,6,7,8 等2款')
  expect(isDeleteInducedInventoryCheckRemark(remark('A'))).toBe(true)
  expect(isDeleteInducedInventoryCheckRemark('盘点')).toBe(false)
})

it('stock goes to zero shop by shop, negative stock too, with the last balance of a SKU', () => {
  // All balances share the product P, so only shop, SKU and quantity can influence the plan.
  const balance = (shopId: string, skuBusinessId: string, quantity: number) => ({
    shopId,
    skuBusinessId,
    productBusinessId: 'P',
    quantity,
  })
  // The book quantity keeps the balance as it was, negative ones included, while the counted
  // quantity is always 0.
  const line = (skuBusinessId: string, bookQuantity: number) => ({
    skuBusinessId,
    productBusinessId: 'P',
    bookQuantity,
    actualQuantity: 0,
  })
  // Five balances leave two lines. For K1 in S2 the later 7 replaces the 5 and is not added to it,
  // K3 is already at 0, and K4 has no shop. S1 comes first although the input starts with S2.
  expect(
    planDeleteInducedInventoryZeroing([
      balance('S2', 'K1', 5),
      balance('S1', 'K2', -3),
      balance('S2', 'K1', 7),
      balance('S1', 'K3', 0),
      balance('', 'K4', 2),
    ]),
  ).toEqual([
    { shopId: 'S1', lines: [line('K2', -3)] },
    { shopId: 'S2', lines: [line('K1', 7)] },
  ])
})
