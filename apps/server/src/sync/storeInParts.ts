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
    return own
  })
  const leftIds = listIds(left)
  return {
    conflicts: answers.flatMap(({ conflicts }) => conflicts),
    replays: answers.flatMap(({ replays }) => replays),
    heldIds: joinIds([leftIds, ...answers.map(({ heldIds }) => heldIds)]),
    missingIds: joinIds([leftIds, ...answers.map(({ missingIds }) => missingIds)]),
    errorDetails: {},
    hasNews: answers.some(({ hasNews }) => hasNews),
    lastStamp: Math.max(0, ...answers.map(({ lastStamp }) => lastStamp)),
  }
}

function joinIds(lists: readonly SyncPushAnswer['heldIds'][]): SyncPushAnswer['heldIds'] {
  const joined = new Map<string, string[]>()
  for (const [table, ids] of lists.flatMap(Object.entries)) {
    joined.set(table, [...(joined.get(table) ?? []), ...ids])
  }
  return Object.fromEntries(joined)
}
