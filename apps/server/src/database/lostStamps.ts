/**
 * Stamps are times, so none is given out while no server runs. A device that knows one from such a time has seen rows
 * that this database never had or has lost: yesterday's backup was put back.
 */

import { DAY_MS } from '@corvane/shared/catalog'
import type { StampRange } from '@corvane/shared/sync'
import type { Sql } from './database'

/** Who was away for longer has to sign in again, and begins with an empty device. */
const MEMORY = 90 * DAY_MS

/** To be called when a server starts, before it gives out any. All that are given out from now on are later. */
export async function rememberUnusedStamps(sql: Sql): Promise<void> {
  const now = Date.now()
  await sql.query(
    `with clock as (select tenant_id, last_stamp from tenant_clock where last_stamp < $1 for update),
       started as (
         update tenant_clock set last_stamp = $1 from clock
         where tenant_clock.tenant_id = clock.tenant_id
       )
     insert into unused_stamps (tenant_id, after_stamp, until_stamp)
     select tenant_id, last_stamp, $1 from clock
     on conflict (tenant_id, after_stamp) do update set until_stamp = excluded.until_stamp`,
    [now],
  )
  await sql.query('delete from unused_stamps where until_stamp < $1', [now - MEMORY])
}

interface ClockRow {
  readonly last: number
  readonly after: number | null
  readonly until: number | null
}

export interface Clock {
  /** The latest stamp that was given out; 0 before the first. */
  readonly last: number
  /** What the database has lost of the rows that somebody with the given stamp has seen. */
  readonly lost: StampRange | undefined
}

export async function readClock(sql: Sql, tenantId: string, seen: number): Promise<Clock> {
  const [clock] = await sql.query<ClockRow>(
    `select clock.last_stamp as last, max(until_stamp) as until,
       min(after_stamp) filter (where after_stamp < $2 and until_stamp > $2) as after
     from tenant_clock clock left join unused_stamps unused on unused.tenant_id = clock.tenant_id
     where clock.tenant_id = $1 group by clock.last_stamp`,
    [tenantId, seen],
  )
  const { last = 0, after = null, until = null } = clock ?? {}
  // The second is of a server whose clock was ahead of this one's.
  const lostAfter = after ?? (seen > last ? last : undefined)
  if (lostAfter === undefined) return { last, lost: undefined }
  // The device may have sent a part again since, and have lost it with the next backup that was put back.
  return { last, lost: { after: lostAfter, until: Math.max(seen, until ?? 0) } }
}
