/** Takes in what devices have written: in one transaction, and the same push twice changes nothing. */

import { isLWWTable, type SyncChanges, type SyncPushAnswer } from '@corvane/shared/sync'
import type { Caller } from '../accounts/caller'
import type { Database, Sql } from '../database/database'
import { readClock } from '../database/lostStamps'
import { takeStamps } from '../database/stamps'
import { logOddRows, type SyncLog } from './oddRows'
import { type Outcome, type Push, refuseAll, storePushes } from './storePushes'

export interface PushOptions {
  /** Who pushes, in the order of the pushes. Whoever waits for others may be dismissed or signed out meanwhile. */
  readonly identify: (sql: Sql) => Promise<readonly (Caller | undefined)[]>
  readonly log?: SyncLog | undefined
}

/**
 * What several devices of one business have written. Whoever has seen what this database has lost waits: the next pull
 * tells them to send that again, and what they have written since may stand on it.
 */
export async function pushTogether(
  database: Database,
  tenantId: string,
  sentPushes: readonly Omit<Push, 'caller'>[],
  { identify, log }: PushOptions,
): Promise<readonly SyncPushAnswer[]> {
  const clocks = await Promise.all(
    sentPushes.map(({ lastPulledAt }) => readClock(database, tenantId, lastPulledAt)),
  )
  const outcomes = await database.transaction(async (sql) => {
    // Nobody else writes for the tenant from here on: what is judged now still holds when it is stored.
    await takeStamps(sql, tenantId, 0)
    const callers = await identify(sql)
    const pushes = sentPushes.flatMap((push, place) => {
      const caller = callers[place]
      return caller && !clocks[place]?.lost ? { ...push, caller } : []
    })
    const taken = new Map<SyncChanges, Outcome>()
    for (const group of groupPushes(pushes)) {
      const found = await storePushes(sql, tenantId, group, log)
      for (const [place, outcome] of found.entries()) {
        const push = group[place]
        if (push) taken.set(push.changes, outcome)
      }
    }
    return sentPushes.map(({ changes }) => taken.get(changes) ?? refuseAll(changes))
  }, tenantId)
  const writes = outcomes.flatMap((outcome) => outcome.writes)
  if (log) await logOddRows(database, tenantId, writes, log)
  return outcomes.map(({ answer }) => answer)
}

/** New documents are judged side by side, unless somebody sends one twice. Whatever changes stored rows goes alone. */
function groupPushes(pushes: readonly Push[]): readonly (readonly Push[])[] {
  const ids = new Set<string>()
  const together: Push[] = []
  const alone: Push[][] = []
  for (const push of pushes) {
    const own = listNewDocumentRows(push.changes)
    if (own?.every((id) => !ids.has(id))) {
      together.push(push)
      for (const id of own) ids.add(id)
    } else alone.push([push])
  }
  return together.length > 0 ? [together, ...alone] : alone
}

/** Nothing when there is something else in the push. */
function listNewDocumentRows(changes: SyncChanges): readonly string[] | undefined {
  const tables = Object.entries(changes)
  const isOther = tables.some(
    ([table, { updated, deleted }]) => isLWWTable(table) || updated.length + deleted.length > 0,
  )
  return isOther ? undefined : tables.flatMap(([, { created }]) => created.map(({ id }) => id))
}
