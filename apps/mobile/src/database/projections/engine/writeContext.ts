/**
 * The one way in which rows get into the database, a sale as well as a repair after synchronisation. What a
 * sale does to the balances is known before it is stored, so that all goes into one batch. Otherwise the rows
 * and "these projections are outdated" do: whenever the application dies afterwards, wrong stock never counts
 * as right. Then, still in the same write, what changed is computed anew, so that screens never see the time
 * between.
 */

import type { Database, Model } from '@nozbe/watermelondb'
import { groupNotifications } from '../../objectLayer/groupNotifications'
import { healPreparedModelsAfterFailedWrite } from '../../objectLayer/healRecords'
import { type ProjectionHintReceipt, projectionScopeKey } from '../hintDocument'
import { PROJECTION_SPECS } from '../meta'
import { uniqueBy } from '../unique'
import { changesOf, type ProjectionChanges, readChangedRows } from './changedRows'
import { engineOf, type ProjectionEngine, type TenantProjection, tenantKey } from './engine'
import { commitReady, planChanges, projectChanges } from './projectScopes'
import { projectionInvalidationForRaw } from './sources'
import { commitBatch, loadStates, OUTDATED, type ProjectionState, stateOf } from './states'
import { type ProjectionInvalidation, SCOPES_PER_PLAN } from './types'

export interface ProjectionWriteContext {
  /**
   * Commits the prepared operations as one batch; call it in the tick in which they were prepared. What
   * their rows change is found out here; `invalidations` adds what they can't tell. If the batch fails,
   * nothing is stored and the records show their stored values again.
   */
  commit(
    operations: readonly Model[],
    invalidations?: readonly ProjectionInvalidation[],
    options?: CommitOptions,
  ): Promise<void>
}

export interface CommitOptions {
  /**
   * Remembers what changed when that is too much to be computed within the write. False for the first
   * download, after which everything is built as a whole.
   */
  readonly publishHints: boolean
}

const loadedContexts = new WeakMap<Database, ProjectionWriteContext>()

/**
 * A database write with its context. When the work fails, no record is left prepared or showing values that
 * were never stored.
 */
export function writeWithProjections<Answer>(
  database: Database,
  description: string,
  work: (context: ProjectionWriteContext) => Promise<Answer>,
): Promise<Answer> {
  return database.write(async () => {
    const context = await loadProjectionWriteContext(database)
    try {
      return await work(context)
    } catch (error) {
      await healPreparedModelsAfterFailedWrite(database, [], engineOf(database).log)
      throw error
    } finally {
      loadedContexts.delete(database)
    }
  }, description)
}

/** To be called first in a database write. */
export async function loadProjectionWriteContext(
  database: Database,
): Promise<ProjectionWriteContext> {
  const engine = engineOf(database)
  await loadStates(engine)
  const context: ProjectionWriteContext = {
    commit: (operations, invalidations = [], { publishHints } = { publishHints: true }) =>
      groupNotifications(database, () => commit(engine, operations, invalidations, publishHints)),
  }
  loadedContexts.set(database, context)
  return context
}

/** The context that the running write has loaded. */
export function requireProjectionWriteContext(database: Database): ProjectionWriteContext {
  const context = loadedContexts.get(database)
  if (!context) throw new Error('The write has not loaded its projection context')
  return context
}

async function commit(
  engine: ProjectionEngine,
  operations: readonly Model[],
  invalidations: readonly ProjectionInvalidation[],
  publishHints: boolean,
): Promise<void> {
  const ofRows = operations.flatMap(
    (record) => projectionInvalidationForRaw(record.table, record._raw) ?? [],
  )
  const touched = uniqueBy([...ofRows, ...invalidations], tenantKey).map(({ kind, tenantId }) => ({
    kind,
    tenantId,
    previous: stateOf(engine, { kind, tenantId }),
  }))
  const known = newEntriesOnly(operations, touched, invalidations)
  if (known && (await commitWithBalances(engine, operations, known))) return
  const states = touched.map((projection) => ({ ...projection, values: OUTDATED }))

  // Nothing may wait between these two: the old values are read first, and the batch follows in this tick.
  const reading = readChangedRows(engine.database, operations).catch(() => undefined)
  await commitBatch(engine, () => operations, states)

  const rows = await reading
  const outdated = touched.map((projection) => ({
    ...projection,
    ...changesOf(projection, rows, invalidations),
  }))
  const small = outdated.filter(canBeProjectedNow)
  const large = outdated.filter((projection) => !canBeProjectedNow(projection))
  const isProjected = await projectNow(engine, small)
  const left = isProjected ? large : outdated
  for (const projection of left) addMissedChanges(engine, projection)
  if (publishHints && left.length > 0) {
    await engine.hints?.recordProjectionHints(left.map((one) => hintReceipt(engine, one)))
  }
}

/**
 * What a sale changes, if that can be told before it is stored: new entries in the ledgers of projections that
 * are ready, and nothing else that they are made of.
 */
function newEntriesOnly(
  operations: readonly Model[],
  touched: readonly TouchedProjection[],
  invalidations: readonly ProjectionInvalidation[],
): readonly ChangedProjection[] | undefined {
  const areReady = touched.length > 0 && touched.every(({ previous }) => previous.isReady)
  if (!areReady || operations.some((record) => record._preparedState !== 'create')) return undefined
  const rows = operations.map(({ table, _raw }) => ({ table, after: _raw }))
  const changed = touched.map((projection) => ({
    ...projection,
    ...changesOf(projection, rows, invalidations),
  }))
  const isKnown = changed.every((one) => canBeProjectedNow(one) && one.scopesToAddUp.length === 0)
  return isKnown ? changed : undefined
}

/** Rows and balances in one commit: the customer waits for the disk once. */
async function commitWithBalances(
  engine: ProjectionEngine,
  operations: readonly Model[],
  changed: readonly ChangedProjection[],
): Promise<boolean> {
  const plans = await planChanges(engine, changed).catch(() => undefined)
  if (!plans) return false
  await commitReady(engine, changed, [() => operations, ...plans])
  return true
}

interface TouchedProjection extends TenantProjection {
  readonly previous: ProjectionState
}

type ChangedProjection = TouchedProjection & ProjectionChanges

function canBeProjectedNow({ previous, scopes, fullRebuild }: ChangedProjection): boolean {
  return previous.isReady && !fullRebuild && scopes.length <= SCOPES_PER_PLAN
}

/** The rows are stored, so a failure here is not the sale's: the projections stay outdated until rebuilt. */
async function projectNow(
  engine: ProjectionEngine,
  outdated: readonly ChangedProjection[],
): Promise<boolean> {
  if (outdated.length === 0) return true
  try {
    await projectChanges(engine, outdated)
    return true
  } catch (error) {
    engine.log.error('Projections were not brought up to date with their commit', error)
    return false
  }
}

function addMissedChanges({ missedChanges }: ProjectionEngine, changed: ChangedProjection): void {
  const key = tenantKey(changed)
  const missed = missedChanges.get(key)
  if (!missed) return
  missedChanges.set(key, {
    scopes: uniqueBy([...missed.scopes, ...changed.scopes], projectionScopeKey),
    fullRebuild: missed.fullRebuild || changed.fullRebuild,
  })
}

function hintReceipt(
  engine: ProjectionEngine,
  { kind, tenantId, previous, scopes, fullRebuild }: ChangedProjection,
): ProjectionHintReceipt {
  return {
    kind,
    tenantId,
    scopes,
    fullRebuild,
    previousMetaId: previous.metaId,
    metaId: stateOf(engine, { kind, tenantId }).metaId,
    projectionVersion: PROJECTION_SPECS[kind].version,
    previousReady: previous.isReady,
  }
}
