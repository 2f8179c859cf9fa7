/**
 * A server that starts leaves out all stamps up to the present. A device that knows one of them, or a start of which the
 * database knows nothing, has seen rows that this database never had or has lost: yesterday's backup was put back.
 */

import { DAY_MS } from '@corvane/shared/catalog'
import type { StampRange } from '@corvane/shared/sync'
import type { Sql } from './database'

/** Who was away for longer has to sign in again, and begins with an empty device. */
const MEMORY = 90 * DAY_MS

/**
 * To be called when a server starts, before it gives out any. All that are given out from now on are later. Where the
 * clock is behind, chance sees to it that no other server has started with the same stamp.
 */
export async function rememberUnusedStamps(sql: Sql): Promise<void> {
  const now = Date.now()
  await sql.query(
    `with clock as (select tenant_id, last_stamp from tenant_clock for update),
       started as (
         update tenant_clock
         set last_stamp = greatest($1, clock.last_stamp + ceil(random() * 60000)::bigint) from clock
         where tenant_clock.tenant_id = clock.tenant_id
         returning tenant_clock.tenant_id, clock.last_stamp as after, tenant_clock.last_stamp as until
       )
     insert into unused_stamps (tenant_id, after_stamp, until_stamp)
     select tenant_id, after, until from started
     on conflict (tenant_id, after_stamp) do update set until_stamp = excluded.until_stamp`,
    [now],
  )
  await sql.query('delete from unused_stamps where until_stamp < $1', [now - MEMORY])
}

/** How many starts a device hears of. Few backups are older than so many. */
const STARTS = 20

interface ClockRow {
  readonly last: number
  readonly starts: readonly number[] | null
  /** The last stamps before them. */
  readonly ends: readonly number[] | null
}

export interface Clock {
  /** The latest stamp that was given out; 0 before the first. */
  readonly last: number
  /** What the database has lost of the rows that somebody with the given stamp has seen. */
  readonly lost: StampRange | undefined
  /** The newest first, with 0 for the time before the first of them, and between them the last stamp of each time. */
  readonly starts: readonly number[]
}

/**
 * A device and this database share all stamps up to the end of the newest start that both know. An older device names no
 * starts: its stamp has to tell, which may fail where the clock is behind.
 */
export async function readClock(
  sql: Sql,
  tenantId: string,
  seen: number,
  knownStarts: readonly number[] = [],
): Promise<Clock> {
  const [clock] = await sql.query<ClockRow>(
    `select last_stamp as last, starts, ends from tenant_clock clock left join (
       select json_agg(until_stamp order by until_stamp desc) as starts,
         json_agg(after_stamp order by until_stamp desc) as ends
       from unused_stamps where tenant_id = $1) as unused on true
     where clock.tenant_id = $1`,
    [tenantId],
  )
  const last = clock?.last ?? 0
  const starts = [...(clock?.starts ?? []), 0]
  const ends = [last, ...(clock?.ends ?? [])]
  const known = starts.findIndex((start) => knownStarts.includes(start))
  const likely = seen > last ? 1 : starts.findIndex((start) => start <= seen)
  // While an older backup was in place, the device may have heard of an earlier end of that time.
  const heard = knownStarts[knownStarts.lastIndexOf(starts[known] ?? -1) - 1] ?? seen
  const after = Math.min(heard, ends[known < 0 ? likely : known] ?? last)
  const until = Math.max(seen, starts[0] ?? 0)
  return {
    last,
    lost: seen > after ? { after, until } : undefined,
    starts: starts.flatMap((start, at) => [ends[at] ?? last, start]).slice(1, 2 * STARTS),
  }
}
