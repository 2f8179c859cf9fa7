/*
 * Pushes one caller's changes by itself through pushTogether, which takes a list of pushes and
 * gives a list of answers. The sent rows are read first, since the push carries them beside the
 * changes.
 */
import type { SyncPushAnswer, SyncPushRequest } from '@corvane/shared/sync'
import type { Caller } from '../accounts/caller'
import type { Database } from '../database/database'
import type { SyncLog } from './oddRows'
import { pushTogether } from './push'
import { readSentRows } from './rows/pushedRows'

/** A push that waits for no other. */
export async function pushChanges(
  database: Database,
  caller: Caller,
  { changes, lastPulledAt }: SyncPushRequest,
  log?: SyncLog,
): Promise<SyncPushAnswer> {
  const identify = async () => [caller]
  const { tenantId } = caller
  const push = { changes, lastPulledAt, sent: await readSentRows(tenantId, changes) }
  // A list of one goes in, so the first answer is this push's.
  const [answer] = await pushTogether(database, tenantId, [push], { identify, log })
  if (!answer) throw new Error('Each push has an answer')
  return answer
}
