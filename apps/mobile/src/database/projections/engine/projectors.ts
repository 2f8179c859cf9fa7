/** The projectors that collected scopes are handed to. */

import type { Database } from '@nozbe/watermelondb'
import { groupBy } from '../groupBy'
import { applyInvalidations } from './invalidate'
import type {
  InventoryProjector,
  PartnerAccountProjector,
  ProjectionHintScope,
  ProjectionKind,
} from './types'

export function createInventoryProjector(database: Database): InventoryProjector {
  // One call makes one invalidation for one tenant, so callers with rows of several tenants have
  // to split them first.
  const project = (tenantId: string, scopes: readonly ProjectionHintScope[]) =>
    applyInvalidations(database, [{ kind: 'inventory', tenantId, scopes }])
  return {
    async projectStockMovementScopes(movements) {
      for (const [tenantId, ofTenant] of groupBy(movements, (scope) => scope.tenantId)) {
        // Nothing is merged here: two movements of one SKU in one shop give two equal scopes.
        const scopes = ofTenant.map(({ shopId, skuBusinessId }) => ({
          type: 'movement' as const,
          shopId,
          id: skuBusinessId,
        }))
        // Tenants are handed over one after another. If one fails, the error reaches the caller
        // and the tenants after it are not handed over.
        await project(tenantId, scopes)
      }
    },
    // No shop is named, so a SKU scope stands for that SKU in every shop.
    projectSkuScopes: (tenantId, ids) =>
      project(
        tenantId,
        ids.map((id) => ({ type: 'sku', id })),
      ),
    projectProductScopes: (tenantId, ids) =>
      project(
        tenantId,
        ids.map((id) => ({ type: 'product', id })),
      ),
    requestRebuildForTenants: requestRebuilds(database, 'inventory'),
  }
}

export function createPartnerAccountProjector(database: Database): PartnerAccountProjector {
  return {
    async projectPartnerFlowScopes(accounts) {
      for (const [tenantId, ofTenant] of groupBy(accounts, (scope) => scope.tenantId)) {
        // Shop, partner type and id together name an account, so the same id as customer and as
        // supplier gives two scopes.
        const scopes = ofTenant.map(({ shopId, partnerType, partnerId }) => ({
          type: 'partner' as const,
          shopId,
          partnerType,
          id: partnerId,
        }))
        await applyInvalidations(database, [{ kind: 'partnerAccount', tenantId, scopes }])
      }
    },
    requestRebuildForTenants: requestRebuilds(database, 'partnerAccount'),
  }
}

/**
 * The projector that is passed decides which kind is rebuilt; the tenant ids alone don't say it.
 */
export function markProjectionTenantsNeedRebuild(
  projector: Pick<InventoryProjector, 'requestRebuildForTenants'>,
  tenantIds: readonly string[],
): Promise<void> {
  return projector.requestRebuildForTenants(tenantIds)
}

/**
 * The kind is fixed when the projector is created. All tenants go into one call, with empty scopes
 * because fullRebuild already covers every row.
 */
function requestRebuilds(database: Database, kind: ProjectionKind) {
  return (tenantIds: readonly string[]) =>
    applyInvalidations(
      database,
      tenantIds.map((tenantId) => ({ kind, tenantId, scopes: [], fullRebuild: true })),
    )
}
