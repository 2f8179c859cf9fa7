/** What the writes and rebuilds of one open database share. */

import type { Database } from '@nozbe/watermelondb'
import type { ProjectionHintStore } from '../hints'
import type { ProjectionMeta } from '../meta'
import { RebuildQueue } from './rebuildQueue'
import type { ProjectionHintScope, ProjectionKind } from './types'

export interface ProjectionEngine {
  readonly database: Database
  readonly log: Pick<Console, 'info' | 'warn' | 'error'>
  /** Without it, a projection that fell behind is built as a whole. */
  readonly hints?: ProjectionHintStore | undefined
  readonly rebuildQueue: RebuildQueue
  /** The meta rows by `tenantKey`, as the running write knows them. */
  readonly metas: Map<string, readonly ProjectionMeta[]>
  /** What was committed since a running rebuild began, by `tenantKey`. */
  readonly missedChanges: Map<string, ChangedScopes>
}

export interface TenantProjection {
  readonly kind: ProjectionKind
  readonly tenantId: string
}

export interface ChangedScopes {
  readonly scopes: readonly ProjectionHintScope[]
  readonly fullRebuild: boolean
}

const engines = new WeakMap<Database, ProjectionEngine>()

/** Gives a newly opened database its hint store and its log, before anything is written. */
export function setUpProjections(
  database: Database,
  services: Partial<Pick<ProjectionEngine, 'hints' | 'log'>>,
): ProjectionEngine {
  const engine: ProjectionEngine = {
    log: console,
    ...services,
    database,
    rebuildQueue: new RebuildQueue(),
    metas: new Map(),
    missedChanges: new Map(),
  }
  engines.set(database, engine)
  return engine
}

export function engineOf(database: Database): ProjectionEngine {
  return engines.get(database) ?? setUpProjections(database, {})
}

/** Waits for running rebuilds and holds further ones until the answered function is called. */
export function pauseProjectionRebuilds(database: Database): Promise<() => void> {
  return engineOf(database).rebuildQueue.pause()
}

export function tenantKey({ kind, tenantId }: TenantProjection): string {
  return `${kind}:${tenantId}`
}
