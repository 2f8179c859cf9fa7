/**
 * The state of each tenant's projections, and the batch that changes it together with the rows that are the
 * reason. Every change gives the meta row another id for the hint store, so that no commit goes unnoticed
 * between two that left hints.
 */

import type { Database, Model } from '@nozbe/watermelondb'
import { healPreparedModelsAfterFailedWrite } from '../../objectLayer/healRecords'
import { storeBatch } from '../../objectLayer/ownBatches'
import {
  fetchAllProjectionMetas,
  isProjectionMetaReady,
  PROJECTION_SPECS,
  type ProjectionMeta,
} from '../meta'
import { type ProjectionEngine, type TenantProjection, tenantKey } from './engine'
import type { PrepareOperations } from './types'

export interface ProjectionState {
  readonly metaId: string
  readonly isReady: boolean
  /** The tables hold a whole build, even if some of its rows fell behind. */
  readonly isBuilt: boolean
}

type MetaValues = Partial<Pick<ProjectionMeta, 'initialBuildCompleted' | 'needsRebuild'>>

export interface StateChange extends TenantProjection {
  readonly values: MetaValues
}

export const OUTDATED: MetaValues = { needsRebuild: true }
export const BEING_BUILT: MetaValues = { needsRebuild: true, initialBuildCompleted: false }
export const READY: MetaValues = { needsRebuild: false, initialBuildCompleted: true }

/** Reads the states anew, inside a write. */
export async function loadStates({ database, metas }: ProjectionEngine): Promise<void> {
  metas.clear()
  for (const spec of Object.values(PROJECTION_SPECS)) {
    for (const meta of await fetchAllProjectionMetas(database, spec)) {
      const key = tenantKey({ kind: spec.kind, tenantId: meta.tenantId })
      metas.set(key, [...(metas.get(key) ?? []), meta])
    }
  }
}

export function stateOf(
  { metas }: ProjectionEngine,
  projection: TenantProjection,
): ProjectionState {
  const [meta, ...doubles] = metas.get(tenantKey(projection)) ?? []
  if (!meta || doubles.length > 0) return { metaId: '', isReady: false, isBuilt: false }
  const spec = PROJECTION_SPECS[projection.kind]
  return {
    metaId: `${meta.id}:${meta.updatedAt.getTime()}`,
    isReady: isProjectionMetaReady(spec, meta),
    isBuilt: meta.initialBuildCompleted && meta.projectionVersion === spec.version,
  }
}

/** Commits rows and states in one batch. After a failure the records show what is stored. */
export async function commitBatch(
  { database, metas, log }: ProjectionEngine,
  prepareOperations: PrepareOperations,
  changes: readonly StateChange[],
): Promise<void> {
  const batch: Model[] = []
  try {
    batch.push(...prepareOperations())
    const states = changes.map((change) => prepareState(database, metas, change))
    for (const { meta, doubles } of states) batch.push(meta, ...doubles)
    await storeBatch(database, batch)
    for (const { key, meta } of states) metas.set(key, [meta])
  } catch (error) {
    await healPreparedModelsAfterFailedWrite(database, batch, log)
    throw error
  }
}

function prepareState(database: Database, metas: ProjectionEngine['metas'], change: StateChange) {
  const { kind, tenantId, values } = change
  const { table, version } = PROJECTION_SPECS[kind]
  const key = tenantKey(change)
  const [known, ...others] = metas.get(key) ?? []
  if (!known) {
    const meta = database.get<ProjectionMeta>(table).prepareCreate((created) => {
      Object.assign(created, { tenantId, projectionVersion: version, ...BEING_BUILT, ...values })
      created.updatedAt = new Date()
    })
    return { key, meta, doubles: [] }
  }
  // Two rows contradict each other: one goes, and the other begins anew.
  const doubles = others.map((double) => double.prepareDestroyPermanently())
  const changed = doubles.length > 0 ? BEING_BUILT : values
  const updatedAt = new Date(Math.max(Date.now(), known.updatedAt.getTime() + 1))
  const meta = known.prepareUpdate((updated) => {
    Object.assign(updated, changed, { updatedAt })
    if (changed.initialBuildCompleted === false) updated.projectionVersion = version
  })
  return { key, meta, doubles }
}
