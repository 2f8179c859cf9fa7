/** Compares a projection with its ledger, as a net for mistakes that nobody has noticed. */

import { DAY_MS } from '@corvane/shared/catalog'
import type { Database } from '@nozbe/watermelondb'
import { PROJECTION_BUILDERS } from './builders'
import { engineOf, type ProjectionEngine, type TenantProjection, tenantKey } from './engine'
import { commitBatch, loadStates, OUTDATED, stateOf } from './states'

/** Adding up a whole ledger keeps other reads waiting for a second or two. */
const VERIFY_EVERY_MS = DAY_MS

export async function verifyProjectionDaily(
  database: Database,
  projection: TenantProjection,
): Promise<void> {
  const key = `projection_verified:${tenantKey(projection)}`
  const verifiedAt = Number(await database.adapter.getLocal(key))
  // The clock may have been ahead at the time.
  if (Math.abs(Date.now() - verifiedAt) < VERIFY_EVERY_MS) return
  await verifyProjection(database, projection)
  await database.adapter.setLocal(key, String(Date.now()))
}

/** Marks the projection outdated when it differs from the ledger. */
export async function verifyProjection(
  database: Database,
  projection: TenantProjection,
): Promise<void> {
  const engine = engineOf(database)
  const { isReady, metaId } = await readState(engine, projection)
  if (!isReady) return
  const { kind, tenantId } = projection
  if (!(await PROJECTION_BUILDERS[kind].differsFromLedger(database, tenantId))) return

  await database.write(async () => {
    await loadStates(engine)
    // A sale between the two sums makes them differ without a fault.
    if (stateOf(engine, projection).metaId !== metaId) return
    engine.log.error('Projection differs from its ledger and is built anew', projection)
    await commitBatch(engine, () => [], [{ ...projection, values: OUTDATED }])
  }, 'mark a wrong projection')
}

function readState(engine: ProjectionEngine, projection: TenantProjection) {
  return engine.database.read(async () => {
    await loadStates(engine)
    return stateOf(engine, projection)
  })
}
