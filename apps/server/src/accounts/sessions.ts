/** A device stays signed in by a random token, of which only the hash is stored. */

import { setImmediate } from 'node:timers/promises'
import type { Sql } from '../database/database'
import { MEMBERS, type Member, type MemberRow, memberOf } from './members'
import { createToken, hashToken } from './tokens'

/** Days without a request after which a device must sign in again. */
const LIFETIME = 90

export async function openSession(sql: Sql, userId: string): Promise<string> {
  const token = createToken()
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
  return (await readSessions(sql, [token])).get(token)
}

type Sessions = ReadonlyMap<string, Member>

interface Question {
  readonly tokens: string[]
  readonly answer: Promise<Sessions>
}

const questions = new Map<Sql, Question>()

/**
 * The users of live sessions, by their tokens. Requests that arrive together share a question: with one for each,
 * hundreds with invented tokens would keep every shop waiting.
 */
export function readSessions(sql: Sql, tokens: readonly string[]): Promise<Sessions> {
  const question = questions.get(sql) ?? openQuestion(sql)
  question.tokens.push(...tokens)
  return question.answer
}

function openQuestion(sql: Sql): Question {
  const tokens: string[] = []
  const question = { tokens, answer: findSessions(sql, tokens) }
  questions.set(sql, question)
  return question
}

async function findSessions(sql: Sql, tokens: readonly string[]): Promise<Sessions> {
  await setImmediate()
  questions.delete(sql)
  const byHash = new Map(tokens.map((token) => [hashToken(token), token]))
  const sessions = await sql.query<SessionRow>(
    `select member.*, session.token_hash, session.used_at < now() - interval '1 day' as is_stale
     from session join (${MEMBERS}) member on member.user_id = session.user_id
     where session.token_hash = any(array(select json_array_elements_text($1::json)))
       and session.used_at > now() - interval '${LIFETIME} days'`,
    [JSON.stringify([...byHash.keys()])],
  )
  for (const { token_hash } of sessions.filter(({ is_stale }) => is_stale)) {
    await sql.query('update session set used_at = now() where token_hash = $1', [token_hash])
  }
  return new Map(sessions.map((row) => [byHash.get(row.token_hash) ?? '', memberOf(row)]))
}

interface SessionRow extends MemberRow {
  readonly token_hash: string
  readonly is_stale: boolean
}

export async function closeSession(sql: Sql, token: string): Promise<void> {
  await sql.query('delete from session where token_hash = $1', [hashToken(token)])
}

/** Signs the user out on every device, or on all but the one with this token. */
export async function closeSessions(sql: Sql, userId: string, keptToken = ''): Promise<void> {
  await sql.query('delete from session where user_id = $1 and token_hash <> $2', [
    userId,
    hashToken(keptToken),
  ])
}
