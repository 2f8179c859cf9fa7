/*
 * Has a push stored part by part, lets other work run before the first part and after each one,
 * and merges the answers of the parts into one.
 */
import {
  joinRowIds,
  listRowIds,
  type SyncChanges,
  type SyncPushAnswer,
  sendInParts,
} from '@corvane/shared/sync'
import { serveOthers } from '../serveOthers'

/** Everybody else is served between the parts of a large push. */
export async function storeInParts(
  changes: SyncChanges,
  mostRows: number,
  store: (part: SyncChanges) => Promise<SyncPushAnswer>,
): Promise<SyncPushAnswer> {
  const answers: SyncPushAnswer[] = []
  await serveOthers()
  const left = await sendInParts(changes, mostRows, async (part) => {
    const own = await store(part)
    answers.push(own)
    await serveOthers()
    return own
  })
  const leftIds = listRowIds(left)
  // Rows that are left over count as held and as missing alike. The 0 in `lastStamp` covers a push
  // without any answer, for which Math.max alone would give -Infinity; stamps of 0, 41 and 57 give
  // 57.
  return {
    conflicts: answers.flatMap(({ conflicts }) => conflicts),
    replays: answers.flatMap(({ replays }) => replays),
    heldIds: joinRowIds(leftIds, ...answers.map(({ heldIds }) => heldIds)),
    missingIds: joinRowIds(leftIds, ...answers.map(({ missingIds }) => missingIds)),
    errorDetails: {},
    hasNews: answers.some(({ hasNews }) => hasNews),
    lastStamp: Math.max(0, ...answers.map(({ lastStamp }) => lastStamp)),
  }
}
