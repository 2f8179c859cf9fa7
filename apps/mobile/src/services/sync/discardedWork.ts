/**
 * Work that the user saw saved and that a repair has taken back since. It is remembered until the user has been told,
 * with what is needed to enter a sale or a stocktake again.
 */

import type { Database } from '@nozbe/watermelondb'
import { localStorageKey } from '@nozbe/watermelondb/Database/LocalStorage'
import isEqual from 'fast-deep-equal'
import { describeWithdrawal } from './describeWithdrawal'
import { applyDbMutationPlan } from './mutations/commit'
import type { DbMutationPlan } from './mutations/plan'
import { getActiveSyncMutationRun } from './mutations/writer'
import type { DiscardedWork } from './withdrawal'

const DISCARDED_WORK = localStorageKey<readonly DiscardedWork[]>('__corvane_discarded_work')
/** More than a clerk sells in a week without a network. */
const LONGEST_LIST = 1000

export async function readDiscardedWork(database: Database): Promise<readonly DiscardedWork[]> {
  return (await database.localStorage.get(DISCARDED_WORK)) ?? []
}

/** To be called in a sync mutation write, before the commit: nothing goes without a word. */
export async function rememberDiscardedWork(
  database: Database,
  discarded: readonly DiscardedWork[],
): Promise<void> {
  if (discarded.length === 0) return
  const reason = getActiveSyncMutationRun(database)?.reason()
  const explained = discarded.map((work) => ({ reason, ...work }))
  const all = [...(await readDiscardedWork(database)), ...explained]
  // The latest word on a thing counts: a repair that was broken off may end differently.
  const list = [...new Map(all.map((work) => [keyOf(work), work])).values()]
  await database.localStorage.set(DISCARDED_WORK, list.slice(-LONGEST_LIST))
}

/** Once the user has been told. More may have been found out of the same thing while they read. */
export async function forgetDiscardedWork(
  database: Database,
  told: readonly DiscardedWork[],
): Promise<void> {
  const all = await readDiscardedWork(database)
  const left = all.filter((work) => !told.some((one) => isEqual(one, work)))
  if (left.length > 0) await database.localStorage.set(DISCARDED_WORK, left)
  else await database.localStorage.remove(DISCARDED_WORK)
}

/** Commits a plan that gives up work for the server's. To be called in a sync mutation write. */
export async function withdrawWork(database: Database, plan: DbMutationPlan): Promise<void> {
  await rememberDiscardedWork(database, await describeWithdrawal(database, plan))
  await applyDbMutationPlan(database, plan)
}

function keyOf({ what, table, name }: DiscardedWork): string {
  // Goods of a stocktake that is given up after all are counted again anyway.
  return `${what === 'recount' ? 'entry' : what}:${table}:${name}`
}
