/**
 * Stamps are times, so none is given out while no server runs. A device that knows one from such a time has seen rows
 * that this database never had or has lost: yesterday's backup was put back.
 */

import { DAY_MS } from '@corvane/shared/catalog'
import type { StampRange } from '@corvane/shared/sync'
import type { Sql } from './database'

/** Another server may have given out stamps up to this moment, by a clock that is a little late. */
const CLOCK_DIFFERENCE = 60_000
/** Who was away for longer has to sign in again, and begins with an empty device. */
const MEMORY = 90 * DAY_MS

/** To be called when a server starts, before it gives out any. */
export async function rememberUnusedStamps(sql: Sql): Promise<void> {
  const until = Date.now() - CLOCK_DIFFERENCE
  await sql.query(
    `insert into unused_stamps (tenant_id, after_stamp, until_stamp)
     select tenant_id, last_stamp, $1::bigint from tenant_clock where last_stamp < $1::bigint
     on conflict (tenant_id, after_stamp) do update set until_stamp = excluded.until_stamp`,
    [until],
  )
  await sql.query('delete from unused_stamps where until_stamp < $1', [until - MEMORY])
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
    `select clock.last_stamp as last, unused.after_stamp as after, unused.until_stamp as until
     from tenant_clock clock left join unused_stamps unused
       on unused.tenant_id = clock.tenant_id and after_stamp < $2 and until_stamp > $2
     where clock.tenant_id = $1 limit 1`,
    [tenantId, seen],
  )
  const { last = 0, after = null, until = null } = clock ?? {}
  // Nothing was written since the backup was put back.
  if (seen > last) return { last, lost: { after: last, until: seen } }
  return { last, lost: after === null || until === null ? undefined : { after, until } }
}
