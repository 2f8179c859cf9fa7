import { chunkArray } from '../../queries/chunks'
import { PROJECTION_BUILDERS } from './builders'
import type { ProjectionChanges } from './changedRows'
import type { ProjectionEngine, TenantProjection } from './engine'
import { commitBatch, READY } from './states'
import { type PrepareOperations, type ProjectionHintScope, SCOPES_PER_PLAN } from './types'

export interface OutdatedProjection extends TenantProjection {
  /** All that changed since the projection was ready. */
  readonly scopes: readonly ProjectionHintScope[]
}

type ChangedProjection = TenantProjection & ProjectionChanges

/** Computes the scopes anew, inside a write. The last batch also marks the projections ready. */
export async function projectScopes(
  engine: ProjectionEngine,
  outdated: readonly OutdatedProjection[],
): Promise<void> {
  const { database } = engine
  const lastPlans: PrepareOperations[] = []
  for (const { kind, tenantId, scopes } of outdated) {
    const builder = PROJECTION_BUILDERS[kind]
    const chunks = chunkArray(scopes, SCOPES_PER_PLAN)
    for (const chunk of chunks.slice(0, -1)) {
      await commitBatch(engine, await builder.planScopes(database, tenantId, chunk), [])
    }
    for (const chunk of chunks.slice(-1)) {
      lastPlans.push(await builder.planScopes(database, tenantId, chunk))
    }
  }
  await commitReady(engine, outdated, lastPlans)
}

/** Brings projections that were ready up to date with one commit, of at most `SCOPES_PER_PLAN` scopes. */
export async function projectChanges(
  engine: ProjectionEngine,
  changed: readonly ChangedProjection[],
): Promise<void> {
  await commitReady(engine, changed, await planChanges(engine, changed))
}

export async function planChanges(
  { database }: ProjectionEngine,
  changed: readonly ChangedProjection[],
): Promise<readonly PrepareOperations[]> {
  const toPlan = changed.filter(
    ({ scopesToAddUp, ledgerChanges }) => scopesToAddUp.length + ledgerChanges.length > 0,
  )
  return Promise.all(
    toPlan.map(({ kind, tenantId, scopesToAddUp, ledgerChanges }) =>
      PROJECTION_BUILDERS[kind].planScopes(database, tenantId, scopesToAddUp, ledgerChanges),
    ),
  )
}

/** The last batch of a projection: with it, it is ready. */
export function commitReady(
  engine: ProjectionEngine,
  projections: readonly TenantProjection[],
  plans: readonly PrepareOperations[],
): Promise<void> {
  const ready = projections.map(({ kind, tenantId }) => ({ kind, tenantId, values: READY }))
  return commitBatch(engine, () => plans.flatMap((prepare) => prepare()), ready)
}
