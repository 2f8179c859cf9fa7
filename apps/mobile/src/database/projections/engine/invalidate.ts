/** Requests from outside of a write: this must be computed anew. */

import type { Database } from '@nozbe/watermelondb'
import { INVENTORY_PROJECTION_META, PARTNER_ACCOUNT_PROJECTION_META } from '../meta'
import type { ProjectionInvalidation, ProjectionKind, ProjectionSpec } from './types'
import { writeWithProjections } from './writeContext'

/** The projection is not ready until it has been built anew as a whole. */
export function invalidateProjection(
  database: Database,
  kind: ProjectionKind,
  tenantId: string,
): Promise<void> {
  return applyInvalidations(database, [{ kind, tenantId, scopes: [], fullRebuild: true }])
}

export function markProjectionNeedsRebuild(
  database: Database,
  { kind }: ProjectionSpec,
  tenantId: string,
): Promise<void> {
  return invalidateProjection(database, kind, tenantId)
}

export function markInventoryProjectionNeedsRebuild(
  database: Database,
  tenantId: string,
): Promise<void> {
  return markProjectionNeedsRebuild(database, INVENTORY_PROJECTION_META, tenantId)
}

export function markPartnerAccountProjectionNeedsRebuild(
  database: Database,
  tenantId: string,
): Promise<void> {
  return markProjectionNeedsRebuild(database, PARTNER_ACCOUNT_PROJECTION_META, tenantId)
}

/** What little was changed is computed at once; the rest stays outdated until the next rebuild. */
export function applyInvalidations(
  database: Database,
  invalidations: readonly ProjectionInvalidation[],
): Promise<void> {
  return writeWithProjections(database, 'compute projections anew', (context) =>
    context.commit([], invalidations),
  )
}
