/** Which partners' accounts a change concerns. */

import type { Model } from '@nozbe/watermelondb'
import { invalidationsOfPull, invalidationsOfWrite, type PulledChanges } from './changedRecords'
import type {
  PartnerAccountProjector,
  PartnerAccountScope,
  ProjectionInvalidation,
  ProjectionScopeCodec,
} from './engine/types'
import { uniqueBy, uniqueStrings } from './unique'

export { markProjectionTenantsNeedRebuild as markPartnerTenantsNeedRebuild } from './engine/projectors'

/**
 * The form in which scopes are queued and merged. It can't express a tenant for which no scope is
 * known.
 */
export interface PartnerAccountProjectionScopeSet {
  readonly partnerScopes: readonly PartnerAccountScope[]
}

/** What the rows stand for that a pull is about to delete or overwrite. */
export interface PartnerAccountProjectionDeleteContext extends PartnerAccountProjectionScopeSet {
  /**
   * Tenants for which single scopes don't suffice. `mergePartnerAccountProjectionDeleteContext`
   * leaves them out.
   */
  readonly rebuildTenantIds: readonly string[]
}

/** Grows while it is collected. */
export interface CollectedPartnerAccountProjectionScopes {
  readonly partnerScopes: PartnerAccountScope[]
  /** Also tenants for which no scope is known. */
  readonly affectedTenantIds: Set<string>
}

/**
 * Contains the tenant, unlike `partnerScopeKey`, because scopes of several tenants are collected
 * in one list.
 */
export function partnerAccountScopeKey(scope: PartnerAccountScope): string {
  return `${scope.tenantId}:${scope.shopId}:${scope.partnerType}:${scope.partnerId}`
}

export function uniquePartnerAccountScopes(
  scopes: readonly PartnerAccountScope[],
): readonly PartnerAccountScope[] {
  return uniqueBy(scopes, partnerAccountScopeKey)
}

export function tenantIdsFromQueuedPartnerScopes(
  scopes: PartnerAccountProjectionScopeSet,
): readonly string[] {
  return uniqueStrings(scopes.partnerScopes.map((scope) => scope.tenantId))
}

/**
 * Looks at scopes alone: a delete context that just names tenants to rebuild gives false.
 */
export function hasPartnerAccountProjectionScopeSet(
  scopes: PartnerAccountProjectionScopeSet,
): boolean {
  return scopes.partnerScopes.length > 0
}

/**
 * Hints carry no tenant. A set with scopes of two tenants therefore takes one `toHints` call for
 * each, with the ids from `tenantIds`, and `fromHints` needs the same id to restore the scopes.
 */
export const partnerProjectionScopeCodec: ProjectionScopeCodec<PartnerAccountProjectionScopeSet> = {
  toHints: ({ partnerScopes }, tenantId) =>
    partnerScopes
      .filter((scope) => scope.tenantId === tenantId)
      .map(({ shopId, partnerType, partnerId }) => ({
        type: 'partner',
        shopId,
        partnerType,
        id: partnerId,
      })),

  // Hints of other types are dropped, which also lets the compiler see the shop and partner type
  // on the rest.
  fromHints: (tenantId, hints) => ({
    partnerScopes: hints
      .filter((hint) => hint.type === 'partner')
      .map(({ shopId, partnerType, id }) => ({ tenantId, shopId, partnerType, partnerId: id })),
  }),

  // A new object each time, so no two callers share an array.
  empty: () => ({ partnerScopes: [] }),

  // Builds a new set and changes neither input. A scope found in both appears once.
  merge: (one, other) => ({
    partnerScopes: uniquePartnerAccountScopes([...one.partnerScopes, ...other.partnerScopes]),
  }),

  tenantIds: tenantIdsFromQueuedPartnerScopes,
}

export function collectPartnerAccountProjectionScopesFromPull(
  changes: PulledChanges,
): CollectedPartnerAccountProjectionScopes {
  return collect(invalidationsOfPull('partnerAccount', changes))
}

export function collectPartnerAccountProjectionScopesFromWriteOps(
  operations: readonly Model[],
): CollectedPartnerAccountProjectionScopes {
  return collect(invalidationsOfWrite('partnerAccount', operations))
}

/** Tenants to rebuild as a whole are the caller's to look after. */
export function mergePartnerAccountProjectionDeleteContext(
  collected: CollectedPartnerAccountProjectionScopes,
  context: PartnerAccountProjectionDeleteContext | undefined,
): void {
  // Adds to `collected` in place and returns nothing. The context's `rebuildTenantIds` are not
  // passed on, so the caller has to read them from the context.
  if (context) addScopes(collected, context.partnerScopes)
}

/**
 * The array is copied because collected scopes may grow, and the queued set must not grow with
 * them. The affected tenants are just those that have a scope.
 */
export function collectedScopesFromQueuedPartner(
  scopes: PartnerAccountProjectionScopeSet,
): CollectedPartnerAccountProjectionScopes {
  return {
    partnerScopes: [...scopes.partnerScopes],
    affectedTenantIds: new Set(tenantIdsFromQueuedPartnerScopes(scopes)),
  }
}

/**
 * Tenants without a scope get lost here, so take them from `affectedTenantIds` first. The array is
 * handed on without a copy: scopes added to `collected` later show up in the result too.
 */
export function toPartnerAccountProjectionScopeSet({
  partnerScopes,
}: CollectedPartnerAccountProjectionScopes): PartnerAccountProjectionScopeSet {
  return { partnerScopes }
}

/**
 * False doesn't mean that nothing changed, as `affectedTenantIds` may still name tenants without a
 * scope.
 */
export function hasCollectedPartnerAccountProjectionScopes(
  collected: CollectedPartnerAccountProjectionScopes,
): boolean {
  return collected.partnerScopes.length > 0
}

export function affectedTenantIdsFromCollectedPartnerScopes(
  collected: CollectedPartnerAccountProjectionScopes,
): readonly string[] {
  return [...collected.affectedTenantIds]
}

/**
 * With no scopes the projector isn't called at all. Tenants that are affected but have no scope
 * get no update from this, so the caller has to deal with them.
 */
export async function applyCollectedPartnerAccountProjectionScopes(
  projector: PartnerAccountProjector,
  { partnerScopes }: CollectedPartnerAccountProjectionScopes,
): Promise<void> {
  if (partnerScopes.length > 0) await projector.projectPartnerFlowScopes(partnerScopes)
}

function collect(
  invalidations: readonly ProjectionInvalidation[],
): CollectedPartnerAccountProjectionScopes {
  // The tenants come from all invalidations, before any scope is looked at. One with an empty list
  // of scopes still marks its tenant as affected, which `addScopes` alone would not do.
  const collected = {
    partnerScopes: [],
    affectedTenantIds: new Set(invalidations.map(({ tenantId }) => tenantId)),
  }
  const scopes = invalidations.flatMap(
    (invalidation) =>
      partnerProjectionScopeCodec.fromHints(invalidation.tenantId, invalidation.scopes)
        .partnerScopes,
  )
  addScopes(collected, scopes)
  return collected
}

/**
 * Changes the array and the set it is given, keeping the order in which scopes first appeared.
 */
function addScopes(
  { partnerScopes, affectedTenantIds }: CollectedPartnerAccountProjectionScopes,
  scopes: readonly PartnerAccountScope[],
): void {
  // Starts from the scopes already collected, so adding a delete context to a pull's scopes
  // doesn't repeat an account that both name. If the pull has accounts A and B and the context B
  // and C, just C is appended.
  const known = new Set(partnerScopes.map(partnerAccountScopeKey))
  for (const scope of scopes) {
    const key = partnerAccountScopeKey(scope)
    if (known.has(key)) continue
    known.add(key)
    partnerScopes.push(scope)
    // Needed for scopes of a delete context, whose tenant may not be among those of the pull.
    affectedTenantIds.add(scope.tenantId)
  }
}
