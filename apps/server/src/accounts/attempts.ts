/** How often something was tried of late, counted in the database: it holds for every server process. */

import type { Sql } from '../database/database'

export interface Limit {
  readonly of: string
  readonly most: number
  readonly seconds: number
}

/** Counts one more attempt and tells whether it may go on. */
export async function isWithinLimit(sql: Sql, limit: Limit, subject: string): Promise<boolean> {
  await sql.query('delete from attempt where forgotten_at < now()')
  const [attempt] = await sql.query<{ readonly count: number }>(
    `insert into attempt (subject, count, forgotten_at)
     values ($1, 1, now() + $2::integer * interval '1 second')
     on conflict (subject) do update set count = attempt.count + 1
     returning count`,
    [subjectKey(limit, subject), limit.seconds],
  )
  return attempt !== undefined && attempt.count <= limit.most
}

export async function forgetAttempts(sql: Sql, limit: Limit, subject: string): Promise<void> {
  await sql.query('delete from attempt where subject = $1', [subjectKey(limit, subject)])
}

function subjectKey(limit: Limit, subject: string): string {
  return `${limit.of} ${subject}`
}
