/** A device stays signed in by a random token, of which only the hash is stored. */

import { createHash, randomBytes } from 'node:crypto'
import type { Sql } from '../database/database'
import { MEMBERS, type Member, type MemberRow, memberOf } from './members'

/** Days without a request after which a device must sign in again. */
const LIFETIME = 90

export async function openSession(sql: Sql, userId: string): Promise<string> {
  const token = randomBytes(32).toString('base64url')
  await sql.query(
    `delete from session where user_id = $1 and used_at < now() - interval '${LIFETIME} days'`,
    [userId],
  )
  await sql.query('insert into session (token_hash, user_id) values ($1, $2)', [
    hashToken(token),
    userId,
  ])
  return token
}

/** The user whose live session the token belongs to. */
export async function readSession(sql: Sql, token: string): Promise<Member | undefined> {
  const [session] = await sql.query<MemberRow & { readonly is_stale: boolean }>(
    `select member.*, session.used_at < now() - interval '1 day' as is_stale
     from session join (${MEMBERS}) member on member.user_id = session.user_id
     where session.token_hash = $1 and session.used_at > now() - interval '${LIFETIME} days'`,
    [hashToken(token)],
  )
  if (session?.is_stale) {
    await sql.query('update session set used_at = now() where token_hash = $1', [hashToken(token)])
  }
  return session && memberOf(session)
}

export async function closeSession(sql: Sql, token: string): Promise<void> {
  await sql.query('delete from session where token_hash = $1', [hashToken(token)])
}

/** Signs the user out on every device. */
export async function closeSessions(sql: Sql, userId: string): Promise<void> {
  await sql.query('delete from session where user_id = $1', [userId])
}

function hashToken(token: string): string {
  return createHash('sha256').update(token).digest('hex')
}
