/** Brings a projection that fell behind up to date, by what the hints name or as a whole. */

import type { Database } from '@nozbe/watermelondb'
import { PROJECTION_SPECS } from '../meta'
import { PROJECTION_BUILDERS } from './builders'
import { engineOf, type ProjectionEngine, type TenantProjection, tenantKey } from './engine'
import { projectScopes } from './projectScopes'
import { BEING_BUILT, commitBatch, loadStates, stateOf } from './states'

/** Answers when the projection is ready. Sales go on meanwhile. */
export function makeProjectionReady(
  database: Database,
  projection: TenantProjection,
): Promise<void> {
  const engine = engineOf(database)
  return engine.rebuildQueue.run(projection.kind, async () => {
    while (!(await catchUp(engine, projection))) await buildWhole(engine, projection)
  })
}

/** True when the projection is ready now; otherwise it has been marked as being built anew. */
function catchUp(engine: ProjectionEngine, projection: TenantProjection): Promise<boolean> {
  return engine.database.write(async () => {
    await loadStates(engine)
    const { isReady, isBuilt, metaId } = stateOf(engine, projection)
    if (isReady) return true
    const projectionVersion = PROJECTION_SPECS[projection.kind].version
    const scopes = isBuilt
      ? await engine.hints?.readProjectionHints({ ...projection, metaId, projectionVersion })
      : null
    if (scopes) {
      await projectScopes(engine, [{ ...projection, scopes }])
      await engine.hints?.acknowledgeProjectionHints({ ...projection, metaId })
      return true
    }
    // From here on the tables are in pieces: if the build is broken off, no hints may patch them up.
    await commitBatch(engine, () => [], [{ ...projection, values: BEING_BUILT }])
    engine.missedChanges.set(tenantKey(projection), { scopes: [], fullRebuild: false })
    return false
  }, 'catch up with a ledger')
}

async function buildWhole(engine: ProjectionEngine, projection: TenantProjection): Promise<void> {
  const { database, missedChanges } = engine
  try {
    await PROJECTION_BUILDERS[projection.kind].rebuildTenant(database, projection.tenantId)
    await database.write(async () => {
      await loadStates(engine)
      const missed = missedChanges.get(tenantKey(projection))
      if (!missed || missed.fullRebuild) return
      await projectScopes(engine, [{ ...projection, scopes: missed.scopes }])
    }, 'finish a projection')
  } finally {
    missedChanges.delete(tenantKey(projection))
  }
}
