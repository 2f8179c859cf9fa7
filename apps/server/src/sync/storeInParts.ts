import { type SyncChanges, type SyncPushAnswer, sendInParts } from '@corvane/shared/sync'
import { listIds } from './takeIn'

/** Everybody else is served between the parts of a large push. */
export async function storeInParts(
  changes: SyncChanges,
  mostRows: number,
  store: (part: SyncChanges) => Promise<SyncPushAnswer>,
): Promise<SyncPushAnswer> {
  const answers: SyncPushAnswer[] = []
  const left = await sendInParts(changes, mostRows, async (part) => {
    const own = await store(part)
    answers.push(own)
    return own.heldIds
  })
  const heldIds = new Map<string, string[]>()
  for (const [table, ids] of [listIds(left), ...answers.map((own) => own.heldIds)].flatMap(
    Object.entries,
  )) {
    heldIds.set(table, [...(heldIds.get(table) ?? []), ...ids])
  }
  return {
    conflicts: answers.flatMap(({ conflicts }) => conflicts),
    replays: answers.flatMap(({ replays }) => replays),
    heldIds: Object.fromEntries(heldIds),
    errorDetails: {},
    hasNews: answers.some(({ hasNews }) => hasNews),
    lastStamp: Math.max(0, ...answers.map(({ lastStamp }) => lastStamp)),
  }
}
