/** How often something was tried of late, counted in the database: it holds for every server process. */

import type { Sql } from '../database/database'
import { hashToken } from './tokens'

export interface Limit {
  readonly of: string
  readonly most: number
  readonly seconds: number
}

/** Somebody who isn't signed in tries something with a phone. */
export interface Attempt {
  readonly phone: string
  /** The network that asks. */
  readonly address: string
  readonly deviceId?: string | undefined
}

export interface AttemptLimits {
  /** For one phone from one place. */
  readonly own: Limit
  readonly fromAddress: Limit
  /** More than one address has. */
  readonly forPhone: Limit
}

/** Counts one more attempt. Answers the limit that it exceeds, and how to forget those from the same place. */
export async function countAttempt(
  sql: Sql,
  { own, fromAddress, forPhone }: AttemptLimits,
  attempt: Attempt,
): Promise<{ readonly exceeded: Limit | undefined; readonly forget: () => Promise<void> }> {
  const { phone, address, deviceId = '' } = attempt
  // A device that has signed in before has attempts of its own: behind some proxies, strangers share its address.
  const isKnown = await isKnownDevice(sql, attempt)
  const place = `${phone} from ${isKnown ? hashToken(deviceId) : address}`
  const limits: (readonly [Limit, string])[] = [[own, place]]
  if (!isKnown) limits.push([fromAddress, address], [forPhone, phone])
  const forget = () => forgetAttempts(sql, own, place)
  for (const [limit, subject] of limits) {
    if (!(await isWithinLimit(sql, limit, subject))) return { exceeded: limit, forget }
  }
  return { exceeded: undefined, forget }
}

/** Somebody has signed in on it with that phone. */
export async function isKnownDevice(
  sql: Sql,
  { phone, deviceId = '' }: Pick<Attempt, 'phone' | 'deviceId'>,
): Promise<boolean> {
  const known = await sql.query('select from account where phone = $1 and $2 = any(devices)', [
    phone,
    hashToken(deviceId),
  ])
  return known.length > 0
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

async function forgetAttempts(sql: Sql, limit: Limit, subject: string): Promise<void> {
  await sql.query('delete from attempt where subject = $1', [subjectKey(limit, subject)])
}

function subjectKey(limit: Limit, subject: string): string {
  return `${limit.of} ${subject}`
}
