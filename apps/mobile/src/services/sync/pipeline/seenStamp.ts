/**
 * A device knows the stamps of what its last pull brought. It may have rows with later ones: what it has pushed since
 * then, and the first pages of a pull that was broken off. A server that lacks them was put back to an earlier state,
 * and this may be the only device that can tell. The next whole pull comes past them. The stamps are those of a server
 * that has started when the device says: another one may give out the same.
 */

import type { Database } from '@nozbe/watermelondb'
import { localStorageKey } from '@nozbe/watermelondb/Database/LocalStorage'

const KEY = 'corvane_seen_stamp'
const STARTS = localStorageKey<readonly number[]>('__corvane_server_starts')

/** 0 when the device has nothing later than its last pull. */
export async function readSeenStamp({ adapter }: Database): Promise<number> {
  return Number((await adapter.getLocal(KEY)) ?? 0)
}

export async function rememberSeenStamp(database: Database, stamp: number): Promise<void> {
  if (stamp > (await readSeenStamp(database))) await database.adapter.setLocal(KEY, String(stamp))
}

/** A pull is complete. What was sent again in its course has later stamps all the same. */
export async function replaceSeenStamp(database: Database, stamp: number): Promise<void> {
  if (stamp > 0) await database.adapter.setLocal(KEY, String(stamp))
  else if ((await readSeenStamp(database)) > 0) await database.adapter.removeLocal(KEY)
}

export async function readServerStarts({ localStorage }: Database): Promise<readonly number[]> {
  return (await localStorage.get(STARTS)) ?? []
}

export function rememberServerStarts(
  { localStorage }: Database,
  starts: readonly number[],
): Promise<void> {
  return localStorage.set(STARTS, starts)
}
