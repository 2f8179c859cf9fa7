/** Says whether a tenant's projections may be read; while they may not, readers add up the ledgers. */

import { groupBy } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import { distinctUntilChanged, map, type Observable, of } from 'rxjs'
import type { InventoryProjectionMeta, PartnerAccountProjectionMeta } from '../models'
import { observeRows } from '../objectLayer/liveQueries'
import type { ProjectionKind, ProjectionReadiness, ProjectionSpec } from './engine/types'

export type ProjectionMeta = InventoryProjectionMeta | PartnerAccountProjectionMeta

/** Raise a version when its tables are to be computed differently: every device then builds them anew. */
export const INVENTORY_PROJECTION_VERSION = 1
export const PARTNER_ACCOUNT_PROJECTION_VERSION = 1

/**
 * The kind names the projection, the table holds its meta rows, and the version is what a row must
 * carry to count as ready.
 */
export const INVENTORY_PROJECTION_META: ProjectionSpec = {
  kind: 'inventory',
  table: 'inventory_projection_meta',
  version: INVENTORY_PROJECTION_VERSION,
}

export const PARTNER_ACCOUNT_PROJECTION_META: ProjectionSpec = {
  kind: 'partnerAccount',
  table: 'partner_account_projection_meta',
  version: PARTNER_ACCOUNT_PROJECTION_VERSION,
}

/**
 * The mapped type makes the compiler ask for a spec as soon as a new `ProjectionKind` is added.
 */
export const PROJECTION_SPECS: Readonly<Record<ProjectionKind, ProjectionSpec>> = {
  inventory: INVENTORY_PROJECTION_META,
  partnerAccount: PARTNER_ACCOUNT_PROJECTION_META,
}

/** Depends on the columns that `observeProjectionMetaReadiness$` watches, and on nothing else. */
export function isProjectionMetaReady(
  spec: ProjectionSpec,
  meta: Pick<ProjectionMeta, 'projectionVersion' | 'initialBuildCompleted' | 'needsRebuild'> | null,
): boolean {
  // All four conditions must hold. A row built at version 1 stops being ready once the spec says
  // 2, even with its build completed and no rebuild asked for.
  return (
    meta !== null &&
    meta.projectionVersion === spec.version &&
    meta.initialBuildCompleted &&
    !meta.needsRebuild
  )
}

export async function fetchProjectionReadiness(
  database: Database,
  spec: ProjectionSpec,
  tenantId: string,
): Promise<ProjectionReadiness> {
  // Without a tenant there is no row to look up, so the answer is to read the ledgers.
  if (!tenantId) return { useProjectionTable: false }
  const meta = await fetchProjectionMeta(database, spec, tenantId)
  return { useProjectionTable: isProjectionMetaReady(spec, meta) }
}

export async function fetchProjectionMeta(
  database: Database,
  spec: ProjectionSpec,
  tenantId: string,
): Promise<ProjectionMeta | null> {
  return onlyMeta(await fetchAllProjectionMetas(database, spec, Q.where('tenant_id', tenantId)))
}

/**
 * Without clauses it returns the rows of every tenant, which `fetchTenantsNotReady` relies on.
 */
export function fetchAllProjectionMetas(
  database: Database,
  spec: ProjectionSpec,
  ...clauses: readonly Q.Clause[]
): Promise<readonly ProjectionMeta[]> {
  return queryMetas(database, spec, clauses).fetch()
}

/**
 * Lists tenants that have at least one row here. A tenant without a row is missing from the list,
 * although `fetchProjectionReadiness` calls it not ready. A tenant with two rows is listed,
 * because `onlyMeta` turns them into null.
 */
export async function fetchTenantsNotReady(
  database: Database,
  spec: ProjectionSpec,
): Promise<readonly string[]> {
  const metas = await fetchAllProjectionMetas(database, spec)
  return [...groupBy(metas, (meta) => meta.tenantId)]
    .filter(([, ofTenant]) => !isProjectionMetaReady(spec, onlyMeta(ofTenant)))
    .map(([tenantId]) => tenantId)
}

export function observeProjectionMetaReadiness$(
  database: Database,
  spec: ProjectionSpec,
  tenantId: string,
): Observable<boolean> {
  if (!tenantId) return of(false)
  const metas = queryMetas(database, spec, [Q.where('tenant_id', tenantId)])
  // These must name each column that `isProjectionMetaReady` reads. A condition on a further
  // column needs it added here, or a change to that column alone would not reach the observer.
  const columns = ['initial_build_completed', 'needs_rebuild', 'projection_version']
  // Rows can change without changing the answer, for example when a rebuild is asked for during an
  // unfinished first build. Such changes are not passed on.
  return observeRows([metas], columns).pipe(
    map((rows) => isProjectionMetaReady(spec, onlyMeta(rows))),
    distinctUntilChanged(),
  )
}

/** Two rows of one tenant contradict each other, so neither counts. */
function onlyMeta(metas: readonly ProjectionMeta[]): ProjectionMeta | null {
  // No row leaves `meta` undefined and a second one lands in `others`; both cases end in null,
  // which counts as not ready.
  const [meta, ...others] = metas
  return meta && others.length === 0 ? meta : null
}

function queryMetas(database: Database, spec: ProjectionSpec, clauses: readonly Q.Clause[]) {
  return database.get<ProjectionMeta>(spec.table).query(...clauses)
}
