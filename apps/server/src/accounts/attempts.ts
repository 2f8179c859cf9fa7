/** How often something was tried of late, counted in the database: it holds for every server process. */

import type { Sql } from '../database/database'
import { hashInTurn } from './doorQueue'
import { Refusal } from './refusal'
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

interface Counted {
  readonly exceeded: Limit | undefined
  /** Does the work as soon as it is this attempt's turn. Whoever is refused there, or at a full door, hasn't tried. */
  readonly inTurn: <Result>(work: () => Promise<Result>) => Promise<Result | Refusal>
  /** Forgets those with the same phone from the same place. */
  readonly forget: () => Promise<void>
}

/** Counts one more attempt. */
export async function countAttempt(
  sql: Sql,
  { own, fromAddress, forPhone }: AttemptLimits,
  { phone, address, deviceId = '' }: Attempt,
): Promise<Counted> {
  // A device that has signed in before has attempts of its own: behind some proxies, strangers share its address.
  const device = hashToken(deviceId)
  const known = await sql.query('select from account where phone = $1 and $2 = any(devices)', [
    phone,
    device,
  ])
  const isKnown = known.length > 0
  const place = `${phone} from ${isKnown ? device : address}`
  // First the network: one that has used up its share must not fill the table with ever more phones.
  const limits: readonly (readonly [Limit, string])[] = isKnown
    ? [[own, place]]
    : [
        [fromAddress, address],
        [own, place],
        [forPhone, phone],
      ]
  // How often the network has tried of late; a device that is known never waits for strangers.
  let tries = 0
  const inTurn: Counted['inTurn'] = async (work) => {
    const result = await hashInTurn(tries, work)
    if (result instanceof Refusal) {
      for (const [limit, subject] of limits) {
        const key = subjectKey(limit, subject)
        await sql.query('update attempt set count = count - 1 where subject = $1', [key])
      }
    }
    return result
  }
  const counted = { inTurn, forget: () => forgetAttempts(sql, own, place) }
  for (const [limit, subject] of limits) {
    const count = await countOneMore(sql, limit, subject)
    if (count > limit.most) return { ...counted, exceeded: limit }
    if (!isKnown) tries ||= count
  }
  return { ...counted, exceeded: undefined }
}

/** Answers how many there were of late. */
export async function countOneMore(sql: Sql, limit: Limit, subject: string): Promise<number> {
  await sql.query('delete from attempt where forgotten_at < now()')
  const [attempt] = await sql.query<{ readonly count: number }>(
    `insert into attempt (subject, count, forgotten_at)
     values ($1, 1, now() + $2::integer * interval '1 second')
     on conflict (subject) do update set count = attempt.count + 1
     returning count`,
    [subjectKey(limit, subject), limit.seconds],
  )
  return attempt?.count ?? 0
}

export async function forgetAttempts(sql: Sql, limit: Limit, subject: string): Promise<void> {
  await sql.query('delete from attempt where subject = $1', [subjectKey(limit, subject)])
}

function subjectKey(limit: Limit, subject: string): string {
  return `${limit.of} ${subject}`
}
