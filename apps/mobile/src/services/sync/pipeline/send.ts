/** Sends this device's changes and puts right what the server did not take. */

import { joinRowIds, listRowIds, type RowIdsByTable, type SyncConflict } from '@corvane/shared/sync'
import { changeSetCount } from '@nozbe/watermelondb/sync/impl/helpers'
import { readRecordId } from '../intents/group/records'
import { type SyncRun, settleInRun } from '../syncRun'
import { leaveForbiddenWork } from './forbiddenWork'
import { buildPushHardFailureError, normalizePushOutcome } from './outcome'
import { pushLocalChangesAfterPull } from './push'
import { convergeIdempotentReplays } from './replays'

export interface SentChanges {
  /** What could not be settled or sent. */
  readonly openConflicts: Error | undefined
  /** The server has not seen what became of its answer, or knows something that this device doesn't. */
  readonly isServerAhead: boolean
}

export async function sendChanges(run: SyncRun): Promise<SentChanges> {
  const { database, api, session, guard } = run
  const conflicts: SyncConflict[] = []
  let tooLarge: Error | undefined
  let isServerAhead = false
  await pushLocalChangesAfterPull({
    database,
    pushChanges: async ({ changes, lastPulledAt }) => {
      guard()
      const schemaVersion = database.schema.version
      const answer = await pushUnlessTooLarge(() =>
        api.push({ schemaVersion, lastPulledAt, changes }, session),
      )
      if (!answer) {
        tooLarge = new Error('有一笔内容太大，服务器无法接收，其余内容已上传')
        return { rejectedIds: listRowIds(changes), missingIds: {}, stamp: 0 }
      }
      run.counts.recordCount += changeSetCount(changes)
      const outcome = normalizePushOutcome(answer, changes)
      if (outcome.hardFailures.length + outcome.unmappedRejections.length > 0) {
        throw buildPushHardFailureError(outcome)
      }
      conflicts.push(...outcome.conflicts)
      isServerAhead ||= answer.hasNews || outcome.conflicts.length + answer.replays.length > 0
      const replayed = await convergeIdempotentReplays(database, answer.replays)
      return {
        rejectedIds: joinRowIds(answer.heldIds, replayed, conflictingIds(outcome.conflicts)),
        missingIds: answer.missingIds,
        stamp: answer.lastStamp,
      }
    },
  })
  // Only now: as long as stored rows count as unsent, a repair would remove them as well.
  const left = await leaveForbiddenWork(database, conflicts, run.userId)
  const openConflicts = await settleInRun(run, 'push', left)
  return { openConflicts: openConflicts ?? tooLarge, isServerAhead }
}

/** Nothing when the server or somebody on the way refuses the push for its size: all others are sent just the same. */
async function pushUnlessTooLarge<Answer>(
  push: () => Promise<Answer>,
): Promise<Answer | undefined> {
  try {
    return await push()
  } catch (error) {
    if (error instanceof Error && 'status' in error && error.status === 413) return undefined
    throw error
  }
}

function conflictingIds(conflicts: readonly SyncConflict[]): RowIdsByTable {
  return joinRowIds(
    ...conflicts.map((conflict) => ({ [conflict.table]: [readRecordId(conflict)] })),
  )
}
