/** Codes by SMS prove that a phone is in someone's hand, for signing in and registering alike. */

import { randomInt } from 'node:crypto'
import type { Database, Sql } from '../database/database'
import {
  type Attempt,
  type AttemptLimits,
  countAttempt,
  countOneMore,
  forgetAttempts,
  type Limit,
} from './attempts'
import { Refusal } from './refusal'
import { hashSecret, matchesSecret } from './secrets'

/** Whoever carries the messages. Its errors are logged, so they must not hold the code. */
export interface SmsProvider {
  sendCode(phone: string, code: string): Promise<void>
}

const LIFETIME = "interval '5 minutes'"
const DAY = 86_400

// The device's own countdown runs a full minute from a little later on.
const SEND_PAUSE: Limit = { of: 'sms pause', most: 1, seconds: 55 }
const SENDS: AttemptLimits = {
  own: { of: 'sms to', most: 10, seconds: DAY },
  fromAddress: { of: 'sms from', most: 100, seconds: DAY },
  forPhone: { of: 'any sms to', most: 30, seconds: DAY },
}
// Four digits are soon guessed by someone who may go on for long, or on many phones at once.
const GUESSES: AttemptLimits = {
  own: { of: 'code for', most: 10, seconds: DAY },
  fromAddress: { of: 'code from', most: 100, seconds: DAY },
  forPhone: { of: 'any code for', most: 30, seconds: DAY },
}

export interface CodeSending {
  readonly phone: string
  /** The network address that asks. */
  readonly address: string
  readonly provider: SmsProvider | undefined
  /** For the few at the door: while they stood in line again, nobody else could sign in. */
  readonly inside: Database
}

/** Nothing when the code is on its way. */
export async function sendSmsCode(
  database: Database,
  { phone, address, provider, inside }: CodeSending,
): Promise<Refusal | undefined> {
  if (!provider) {
    const message = '这里发不了短信，请用密码登录，或向管理服务器的人要验证码'
    return new Refusal(503, 'SERVICE_UNAVAILABLE', { message })
  }
  // First: whoever has used up their own share can't use up that of other people's phones.
  const { exceeded, inTurn } = await countAttempt(database, SENDS, { phone, address })
  if (exceeded) return tooMany('今天获取验证码次数过多，请明天再试')
  const code = await inTurn(async () =>
    (await countOneMore(inside, SEND_PAUSE, phone)) > SEND_PAUSE.most
      ? tooMany('验证码已发送，请一分钟后再试')
      : createSmsCode(inside, phone),
  )
  if (code instanceof Refusal) return code
  try {
    await provider.sendCode(phone, code)
  } catch (error) {
    // Nobody is to hear that it was sent.
    await forgetAttempts(database, SEND_PAUSE, phone)
    throw error
  }
  return undefined
}

/** Any earlier code for the phone is void. */
export async function createSmsCode(database: Database, phone: string): Promise<string> {
  const code = String(randomInt(10_000)).padStart(4, '0')
  await database.query(
    `insert into sms_code (phone, code_hash, expires_at) values ($1, $2, now() + ${LIFETIME})
     on conflict (phone) do update
       set code_hash = excluded.code_hash, expires_at = excluded.expires_at`,
    [phone, await hashSecret(code)],
  )
  await database.query('delete from sms_code where expires_at < now()')
  return code
}

/** Proves a right code until it is spent. */
export interface PhoneProof {
  readonly phone: string
  readonly codeHash: string
}

export async function checkSmsCode(
  database: Database,
  { code, ...attempt }: Attempt & { readonly code: string },
): Promise<PhoneProof | Refusal> {
  const { phone } = attempt
  const [sent] = await database.query<{ readonly code_hash: string }>(
    'select code_hash from sms_code where phone = $1 and expires_at > now()',
    [phone],
  )
  // Without a code there is nothing to guess: strangers could only lock the phone's owner out.
  if (!sent) return wrongCode()
  const { exceeded, inTurn, forget } = await countAttempt(database, GUESSES, attempt)
  if (exceeded) return tooMany('验证码尝试次数过多，请明天再试')
  const isRight = await inTurn(() => matchesSecret(code, sent.code_hash))
  if (isRight instanceof Refusal) return isRight
  if (!isRight) return wrongCode()
  await forget()
  return { phone, codeHash: sent.code_hash }
}

export const forgetGuesses = (sql: Sql, phone: string) =>
  forgetAttempts(sql, GUESSES.forPhone, phone)

/** A code serves once. */
export async function spendSmsCode(sql: Sql, proof: PhoneProof): Promise<Refusal | undefined> {
  const spent = await sql.query(
    'delete from sms_code where phone = $1 and code_hash = $2 returning phone',
    [proof.phone, proof.codeHash],
  )
  return spent.length > 0 ? undefined : wrongCode()
}

function wrongCode(): Refusal {
  return new Refusal(401, 'AUTH_INVALID_CREDENTIALS', { message: '验证码错误或已过期' })
}

function tooMany(message: string): Refusal {
  return new Refusal(429, 'AUTH_USER_LOCKED', { message })
}
