/**
 * Every stored row carries a stamp, in the order in which the writes were committed: a device that has seen one has
 * seen all before it. Rows that stand or fall together share theirs, so that no page of a pull parts them.
 */

import type { Sql } from './database'

/**
 * Gives out stamps for `count` rows and answers with the first; the others follow it one by one. Holds the
 * tenant's clock until the transaction ends, so writes of one tenant wait for each other.
 */
export async function takeStamps(sql: Sql, tenantId: string, count: number): Promise<number> {
  const [clock] = await sql.query<{ readonly last_stamp: number }>(
    `insert into tenant_clock (tenant_id, last_stamp) values ($1, $2::bigint + $3::bigint)
     on conflict (tenant_id) do update
       set last_stamp = greatest(tenant_clock.last_stamp, $2::bigint) + $3::bigint
     returning last_stamp`,
    [tenantId, Date.now(), count],
  )
  if (!clock) throw new Error('A clock always answers')
  return clock.last_stamp - count + 1
}
