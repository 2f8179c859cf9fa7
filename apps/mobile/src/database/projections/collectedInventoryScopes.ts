/** Gathers the stock balances that a pull, a batch or a merge of identities concerns. */

import type { Model } from '@nozbe/watermelondb'
import { invalidationsOfPull, invalidationsOfWrite, type PulledChanges } from './changedRecords'
import type {
  InventoryProjector,
  ProjectionInvalidation,
  StockMovementScope,
  SyncMutationWidenHint,
} from './engine/types'
import {
  type InventoryProjectionDeleteContext,
  type InventoryProjectionScopeSet,
  inventoryProjectionScopeCodec,
  type ScopeIdsByTenant,
  stockMovementScopeKey,
  tenantIdsFromQueuedScopes,
} from './inventoryScopes'

export { markProjectionTenantsNeedRebuild as markTenantsNeedRebuild } from './engine/projectors'

/**
 * Ids by tenant. The sets drop repeated ids and keep the order in which they were first added.
 */
type CollectedIds = Map<string, Set<string>>

/** Grows while it is collected. */
export interface CollectedInventoryProjectionScopes {
  /**
   * A list, since a Set would compare these objects by identity. addMovements keeps it free of
   * repeats by key, so new scopes should go through there.
   */
  readonly stockMovementScopes: StockMovementScope[]
  readonly skuScopesByTenant: CollectedIds
  readonly productScopesByTenant: CollectedIds
  /** Also tenants for which no scope is known. */
  readonly affectedTenantIds: Set<string>
}

/**
 * Covers created and updated rows. What deleted rows stood for has to be added with
 * mergeInventoryProjectionDeleteContext.
 */
export function collectInventoryProjectionScopesFromPull(
  changes: PulledChanges,
): CollectedInventoryProjectionScopes {
  return collect(invalidationsOfPull('inventory', changes))
}

/**
 * Sees the values that the records hold at the time of the call, so the former SKU or shop of a
 * changed movement is not among the scopes.
 */
export function collectInventoryProjectionScopesFromWriteOps(
  operations: readonly Model[],
): CollectedInventoryProjectionScopes {
  return collect(invalidationsOfWrite('inventory', operations))
}

/** Tenants to rebuild as a whole are the caller's to look after. */
export function mergeInventoryProjectionDeleteContext(
  collected: CollectedInventoryProjectionScopes,
  context: InventoryProjectionDeleteContext | undefined,
): void {
  if (!context) return
  addMovements(collected, context.stockMovementScopes)
  addIdScopes(collected, context)
}

/**
 * A list that a hint omits counts as empty. A hint without any usable id changes nothing, not even
 * the affected tenants.
 */
export function mergeWidenHintsIntoCollectedScopes(
  collected: CollectedInventoryProjectionScopes,
  hints: readonly SyncMutationWidenHint[],
): void {
  for (const { tenantId, skuBusinessIds = [], productBusinessIds = [] } of hints) {
    addIds(collected, collected.skuScopesByTenant, tenantId, skuBusinessIds)
    addIds(collected, collected.productScopesByTenant, tenantId, productBusinessIds)
  }
}

/**
 * Copies the lists, so that later merges leave the queued scopes as they were. Unlike the merges,
 * it takes movement scopes unchecked, repeats included. Affected tenants are derived from the
 * scopes, since a queued set has no other record of them.
 */
export function collectedScopesFromQueued(
  scopes: InventoryProjectionScopeSet,
): CollectedInventoryProjectionScopes {
  const toSets = (idsByTenant: ScopeIdsByTenant): CollectedIds =>
    new Map(Object.entries(idsByTenant).map(([tenantId, ids]) => [tenantId, new Set(ids)]))
  return {
    stockMovementScopes: [...scopes.stockMovementScopes],
    skuScopesByTenant: toSets(scopes.skuScopesByTenant),
    productScopesByTenant: toSets(scopes.productScopesByTenant),
    affectedTenantIds: new Set(tenantIdsFromQueuedScopes(scopes)),
  }
}

/**
 * Affected tenants are not part of the result, so one without scopes is lost here and has to be
 * read separately. The movement list is handed over as it is, not copied: later merges into the
 * collection would show in it, while the id lists stay as they are.
 */
export function toInventoryProjectionScopeSet(
  collected: CollectedInventoryProjectionScopes,
): InventoryProjectionScopeSet {
  const toLists = (collectedIds: CollectedIds): ScopeIdsByTenant =>
    Object.fromEntries([...collectedIds].map(([tenantId, ids]) => [tenantId, [...ids]]))
  return {
    stockMovementScopes: collected.stockMovementScopes,
    skuScopesByTenant: toLists(collected.skuScopesByTenant),
    productScopesByTenant: toLists(collected.productScopesByTenant),
  }
}

/**
 * Can be false while there are affected tenants, namely when their rows named no usable scope.
 * Callers that must not miss those have to ask for the tenants too.
 */
export function hasCollectedInventoryProjectionScopes(
  collected: CollectedInventoryProjectionScopes,
): boolean {
  const { stockMovementScopes, skuScopesByTenant, productScopesByTenant } = collected
  return stockMovementScopes.length + skuScopesByTenant.size + productScopesByTenant.size > 0
}

export function affectedTenantIdsFromCollectedScopes(
  collected: CollectedInventoryProjectionScopes,
): readonly string[] {
  return [...collected.affectedTenantIds]
}

/**
 * Runs the calls one after another: all movements in one call, then one call per tenant for SKUs,
 * then one per tenant for products. If a call rejects, the later ones are not made and the error
 * reaches the caller. An empty collection makes no call.
 */
export async function applyCollectedInventoryProjectionScopes(
  projector: InventoryProjector,
  collected: CollectedInventoryProjectionScopes,
): Promise<void> {
  if (collected.stockMovementScopes.length > 0) {
    await projector.projectStockMovementScopes(collected.stockMovementScopes)
  }
  for (const [tenantId, ids] of collected.skuScopesByTenant) {
    await projector.projectSkuScopes(tenantId, [...ids])
  }
  for (const [tenantId, ids] of collected.productScopesByTenant) {
    await projector.projectProductScopes(tenantId, [...ids])
  }
}

function collect(
  invalidations: readonly ProjectionInvalidation[],
): CollectedInventoryProjectionScopes {
  // Tenants are noted from the invalidations before any scope is looked at, so that a tenant stays
  // affected even if all its scopes turn out to be unusable.
  const collected: CollectedInventoryProjectionScopes = {
    stockMovementScopes: [],
    skuScopesByTenant: new Map(),
    productScopesByTenant: new Map(),
    affectedTenantIds: new Set(invalidations.map(({ tenantId }) => tenantId)),
  }
  const scopeSets = invalidations.map(({ tenantId, scopes }) =>
    inventoryProjectionScopeCodec.fromHints(tenantId, scopes),
  )
  // Joined into one call, because addMovements computes the keys of everything collected each time
  // it is called.
  addMovements(
    collected,
    scopeSets.flatMap((scopes) => scopes.stockMovementScopes),
  )
  for (const scopes of scopeSets) addIdScopes(collected, scopes)
  return collected
}

function addMovements(
  { stockMovementScopes, affectedTenantIds }: CollectedInventoryProjectionScopes,
  scopes: readonly StockMovementScope[],
): void {
  // Starts from what is already collected and grows in the loop, so repeats are caught both across
  // merges and within one list.
  const known = new Set(stockMovementScopes.map(stockMovementScopeKey))
  for (const scope of scopes) {
    const key = stockMovementScopeKey(scope)
    // A balance needs tenant, shop and SKU. A scope that lacks one is skipped and does not make
    // its tenant affected.
    if (!scope.tenantId || !scope.shopId || !scope.skuBusinessId || known.has(key)) continue
    known.add(key)
    stockMovementScopes.push(scope)
    affectedTenantIds.add(scope.tenantId)
  }
}

function addIdScopes(
  collected: CollectedInventoryProjectionScopes,
  scopes: InventoryProjectionScopeSet,
): void {
  for (const [tenantId, ids] of Object.entries(scopes.skuScopesByTenant)) {
    addIds(collected, collected.skuScopesByTenant, tenantId, ids)
  }
  for (const [tenantId, ids] of Object.entries(scopes.productScopesByTenant)) {
    addIds(collected, collected.productScopesByTenant, tenantId, ids)
  }
}

function addIds(
  { affectedTenantIds }: CollectedInventoryProjectionScopes,
  collectedIds: CollectedIds,
  tenantId: string,
  ids: readonly string[],
): void {
  for (const id of ids) {
    // Checked for each id, so that a tenant is noted only along with a usable id: for 'u' with
    // [''] neither the map nor the affected tenants change.
    if (tenantId === '' || id === '') continue
    affectedTenantIds.add(tenantId)
    const known = collectedIds.get(tenantId)
    if (known) known.add(id)
    else collectedIds.set(tenantId, new Set([id]))
  }
}
