/**
 * A device knows the stamps of what it has pulled. What it has pushed since then has one, too: a server that lacks it
 * was put back to an earlier state, and this may be the only device that can tell. The next pull comes past it.
 */

import type { Database } from '@nozbe/watermelondb'

const KEY = 'corvane_last_pushed_stamp'

/** 0 when there was no push since the last pull. */
export async function readLastPushedStamp({ adapter }: Database): Promise<number> {
  return Number((await adapter.getLocal(KEY)) ?? 0)
}

export function rememberLastPushedStamp({ adapter }: Database, stamp: number): Promise<void> {
  return adapter.setLocal(KEY, String(stamp))
}

export async function forgetLastPushedStamp({ adapter }: Database): Promise<void> {
  await adapter.removeLocal(KEY)
}
