/*
 * Feeds literal pull payloads, delete contexts and hints into the collector and compares what
 * comes out, without a database. The merges change the collected object in place, so within a test
 * each step builds on the one before, and the order of the calls decides the order of the expected
 * lists. The last two tests take scopes that are already known, one through the codec and back,
 * one into a projector that merely records its calls.
 */
import { expect, test } from 'vitest'
import {
  affectedTenantIdsFromCollectedScopes,
  applyCollectedInventoryProjectionScopes,
  collectedScopesFromQueued,
  collectInventoryProjectionScopesFromPull,
  hasCollectedInventoryProjectionScopes,
  mergeInventoryProjectionDeleteContext,
  mergeWidenHintsIntoCollectedScopes,
  toInventoryProjectionScopeSet,
} from './collectedInventoryScopes'
import type { InventoryProjector } from './engine/types'
import { inventoryProjectionScopeCodec } from './inventoryScopes'

const movement = { tenant_id: 't', shop_id: 'main', sku_business_id: 'coat-s', quantity: 1 }
const coatInMain = { tenantId: 't', shopId: 'main', skuBusinessId: 'coat-s' }

/**
 * The deleted id is there to be ignored: a pull's invalidations are made from created and updated
 * rows.
 */
function pulled(created: readonly unknown[]) {
  return { stock_movements: { created, updated: [], deleted: ['gone'] } }
}

// Null and the bare string are not rows and drop out. The second movement differs in quantity
// alone, which is no part of a scope, so both give the same key.
test('a pull names each balance once, whatever else it brings', () => {
  const collected = collectInventoryProjectionScopesFromPull({
    ...pulled([movement, null, 'an id', { ...movement, quantity: 2 }]),
    partner_ar_flows: { created: [{ tenant_id: 'other' }], updated: [], deleted: [] },
  })
  expect(collected.stockMovementScopes).toEqual([coatInMain])
  // The partner flow belongs to another kind of projection, so its tenant stays out.
  expect(affectedTenantIdsFromCollectedScopes(collected)).toEqual(['t'])
})

test('a tenant is affected even when nothing says by what', () => {
  // An empty shop id makes the scope unusable, but the tenant is taken from the invalidation
  // itself, before scopes are checked.
  const collected = collectInventoryProjectionScopesFromPull(pulled([{ ...movement, shop_id: '' }]))
  expect(hasCollectedInventoryProjectionScopes(collected)).toBe(false)
  expect(affectedTenantIdsFromCollectedScopes(collected)).toEqual(['t'])
})

test('what a pull replaces and what a merge renames are added once', () => {
  const collected = collectInventoryProjectionScopesFromPull(pulled([movement]))
  mergeInventoryProjectionDeleteContext(collected, {
    stockMovementScopes: [coatInMain, { ...coatInMain, shopId: 'east' }],
    skuScopesByTenant: { t: ['coat-s', ''] },
    productScopesByTenant: {},
    rebuildTenantIds: ['elsewhere'],
  })
  // Neither of the last two hints leaves a trace: one lacks a tenant, the other has no usable id,
  // so 'u' gets no entry at all.
  mergeWidenHintsIntoCollectedScopes(collected, [
    { tenantId: 't', skuBusinessIds: ['coat-s', 'coat-m'], productBusinessIds: ['coat'] },
    { tenantId: '', skuBusinessIds: ['nobody'] },
    { tenantId: 'u', skuBusinessIds: [''] },
  ])
  expect(toInventoryProjectionScopeSet(collected)).toEqual({
    stockMovementScopes: [coatInMain, { ...coatInMain, shopId: 'east' }],
    skuScopesByTenant: { t: ['coat-s', 'coat-m'] },
    productScopesByTenant: { t: ['coat'] },
  })
  // 'elsewhere' was merely a tenant to rebuild, and the merge does not take those over.
  expect(affectedTenantIdsFromCollectedScopes(collected)).toEqual(['t'])
})

test('scopes survive the way into hints and back, each tenant for itself', () => {
  const { toHints, fromHints, merge, empty, tenantIds } = inventoryProjectionScopeCodec
  const scopes = {
    stockMovementScopes: [coatInMain, { ...coatInMain, tenantId: 'u' }],
    skuScopesByTenant: { t: ['coat-m'] },
    productScopesByTenant: { u: ['shirt'] },
  }
  expect(tenantIds(scopes)).toEqual(['t', 'u'])
  expect(toHints(scopes, 'nobody')).toEqual([])
  const back = tenantIds(scopes).map((tenantId) => fromHints(tenantId, toHints(scopes, tenantId)))
  // The full scopes are merged in once more after the two tenants' parts, so equality also shows
  // that merging drops repeats.
  expect([...back, scopes].reduce(merge, empty())).toEqual(scopes)
})

test('movements are projected first, then SKUs, then products', async () => {
  const calls: unknown[] = []
  const projector: InventoryProjector = {
    projectStockMovementScopes: async (scopes) => void calls.push(scopes),
    projectSkuScopes: async (tenantId, ids) => void calls.push([tenantId, 'skus', ids]),
    projectProductScopes: async (tenantId, ids) => void calls.push([tenantId, 'products', ids]),
    requestRebuildForTenants: async () => {},
  }
  await applyCollectedInventoryProjectionScopes(
    projector,
    collectedScopesFromQueued({
      stockMovementScopes: [coatInMain],
      skuScopesByTenant: { t: ['coat-m'], u: ['hat'] },
      productScopesByTenant: { t: ['coat'] },
    }),
  )
  // Kind comes before tenant: the SKUs of 'u' are projected before the products of 't'.
  expect(calls).toEqual([
    [coatInMain],
    ['t', 'skus', ['coat-m']],
    ['u', 'skus', ['hat']],
    ['t', 'products', ['coat']],
  ])
})
