/** Which stock balances a change concerns: the plain form that is passed on, and its hints. */

import type { ProjectionHintScope, ProjectionScopeCodec, StockMovementScope } from './engine/types'
import { uniqueBy, uniqueStrings } from './unique'

/** Business ids by tenant. They concern every shop. */
export type ScopeIdsByTenant = Readonly<Record<string, readonly string[]>>

/**
 * Movement scopes name one SKU in one shop and carry their tenant themselves. The other two are
 * keyed by tenant and leave the shop open.
 */
export interface InventoryProjectionScopeSet {
  readonly stockMovementScopes: readonly StockMovementScope[]
  readonly skuScopesByTenant: ScopeIdsByTenant
  readonly productScopesByTenant: ScopeIdsByTenant
}

/** What the rows stand for that a pull is about to delete or overwrite. */
export interface InventoryProjectionDeleteContext extends InventoryProjectionScopeSet {
  readonly rebuildTenantIds: readonly string[]
}

/**
 * Two movement scopes with the same key are one and the same when sets are merged, for example
 * t:main:coat-s.
 */
export function stockMovementScopeKey(scope: StockMovementScope): string {
  return `${scope.tenantId}:${scope.shopId}:${scope.skuBusinessId}`
}

export function hasInventoryProjectionScopeSet(scopes: InventoryProjectionScopeSet): boolean {
  return tenantIdsFromQueuedScopes(scopes).length > 0
}

/**
 * A tenant counts as soon as it has a key, even with an empty list behind it. Whoever builds a set
 * should therefore leave out tenants without ids.
 */
export function tenantIdsFromQueuedScopes(scopes: InventoryProjectionScopeSet): readonly string[] {
  return uniqueStrings([
    ...scopes.stockMovementScopes.map((scope) => scope.tenantId),
    ...Object.keys(scopes.skuScopesByTenant),
    ...Object.keys(scopes.productScopesByTenant),
  ])
}

/**
 * Hints carry no tenant, so a set is split by tenant on the way out and gets its tenant back on
 * the way in. Merging goes by content, so adding the same set again brings no duplicates.
 */
export const inventoryProjectionScopeCodec: ProjectionScopeCodec<InventoryProjectionScopeSet> = {
  // Scopes of other tenants are left out, and a caller has to ask for each tenant in turn.
  toHints: (scopes, tenantId) => [
    ...scopes.stockMovementScopes
      .filter((scope) => scope.tenantId === tenantId)
      .map(({ shopId, skuBusinessId }) => ({
        type: 'movement' as const,
        shopId,
        id: skuBusinessId,
      })),
    ...idsOf(scopes.skuScopesByTenant, tenantId).map((id) => ({ type: 'sku' as const, id })),
    ...idsOf(scopes.productScopesByTenant, tenantId).map((id) => ({
      type: 'product' as const,
      id,
    })),
  ],

  // The tenant given here is put on each hint, so hints of different tenants must not be mixed in
  // one call.
  fromHints: (tenantId, hints) => ({
    stockMovementScopes: hints
      .filter((hint) => hint.type === 'movement')
      .map(({ shopId, id }) => ({ tenantId, shopId, skuBusinessId: id })),
    skuScopesByTenant: hintedIds(tenantId, hints, 'sku'),
    productScopesByTenant: hintedIds(tenantId, hints, 'product'),
  }),

  empty: () => ({ stockMovementScopes: [], skuScopesByTenant: {}, productScopesByTenant: {} }),

  merge: (one, other) => ({
    stockMovementScopes: uniqueBy(
      [...one.stockMovementScopes, ...other.stockMovementScopes],
      stockMovementScopeKey,
    ),
    skuScopesByTenant: mergeIds(one.skuScopesByTenant, other.skuScopesByTenant),
    productScopesByTenant: mergeIds(one.productScopesByTenant, other.productScopesByTenant),
  }),

  tenantIds: tenantIdsFromQueuedScopes,
}

/**
 * Asking for own keys keeps a tenant id such as constructor from finding what objects inherit.
 */
function idsOf(idsByTenant: ScopeIdsByTenant, tenantId: string): readonly string[] {
  return Object.hasOwn(idsByTenant, tenantId) ? (idsByTenant[tenantId] ?? []) : []
}

function hintedIds(
  tenantId: string,
  hints: readonly ProjectionHintScope[],
  type: 'sku' | 'product',
): ScopeIdsByTenant {
  const ids = hints.filter((hint) => hint.type === type).map((hint) => hint.id)
  // No key is set without ids, or the tenant would seem to have something queued.
  return ids.length === 0 ? {} : { [tenantId]: ids }
}

function mergeIds(one: ScopeIdsByTenant, other: ScopeIdsByTenant): ScopeIdsByTenant {
  // Tenants found just in the first set keep their lists through the spread below. With a, b in
  // one and b, c in the other, a shared tenant gets a, b, c.
  const merged = Object.keys(other).map((tenantId) => [
    tenantId,
    uniqueStrings([...idsOf(one, tenantId), ...idsOf(other, tenantId)]),
  ])
  return { ...one, ...Object.fromEntries(merged) }
}
