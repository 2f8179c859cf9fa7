import { USER_STATUS } from '@corvane/shared/records'
import type { Database, Sql } from '../database/database'
import { takeStamps } from '../database/stamps'
import { type Attempt, type AttemptLimits, countAttempt, type Limit } from './attempts'
import { hashInTurn } from './doorQueue'
import type { Member } from './members'
import { Refusal } from './refusal'
import { hashSecret, matchesSecret } from './secrets'

const ATTEMPTS: AttemptLimits = {
  own: { of: 'password for', most: 10, seconds: 900 },
  fromAddress: { of: 'password from', most: 200, seconds: 900 },
  forPhone: { of: 'any password for', most: 1_000, seconds: 86_400 },
}

/** Proves a right password until it is changed. */
export interface PasswordProof {
  readonly userId: string
  readonly passwordHash: string
}

export async function checkPassword(
  database: Database,
  { password, ...attempt }: Attempt & { readonly password: string },
): Promise<PasswordProof | Refusal> {
  const { exceeded, inTurn, forget } = await countAttempt(database, ATTEMPTS, attempt)
  if (exceeded) return tooManyPasswords(exceeded)
  const [proof] = await database.query<PasswordProof>(
    `select user_id as "userId", password_hash as "passwordHash"
     from account where phone = $1 and password_hash is not null`,
    [attempt.phone],
  )
  const isRight = await inTurn(() => matchesSecret(password, proof?.passwordHash ?? null))
  if (isRight instanceof Refusal) return isRight
  if (!proof || !isRight) return new Refusal(401, 'AUTH_INVALID_CREDENTIALS')
  await forget()
  return proof
}

function tooManyPasswords(limit: Limit): Refusal {
  const nextTry = limit === ATTEMPTS.forPhone ? '明天' : '15分钟后'
  const message = `密码尝试次数过多，请${nextTry}再试，或用短信验证码登录`
  return new Refusal(429, 'AUTH_USER_LOCKED', { message })
}

/** Sets the password of a user who has none; the same once more is fine, as the first answer may be lost. */
export async function setFirstPassword(
  database: Database,
  { userId, tenantId, phone, hasPassword }: Member,
  { password, address }: { readonly password: string; readonly address: string },
): Promise<Refusal | undefined> {
  const isSet = new Refusal(409, 'INVALID_STATUS_TRANSITION', {
    message: '密码已设置，请重新登录',
  })
  if (hasPassword) {
    const proof = await checkPassword(database, { phone, password, address })
    if (!(proof instanceof Refusal)) return undefined
    return proof.status === 401 ? isSet : proof
  }
  const hash = await hashInTurn(0, () => hashSecret(password))
  if (hash instanceof Refusal) return hash
  return database.transaction(async (sql) => {
    const [account] = await sql.query(
      `update account set password_hash = $1 where user_id = $2 and password_hash is null
       returning user_id`,
      [hash, userId],
    )
    return account ? activateUser(sql, userId, tenantId) : isSet
  })
}

/** Whoever has a password has fully joined, unless somebody has disabled them a moment ago. */
export async function activateUser(sql: Sql, userId: string, tenantId: string): Promise<undefined> {
  const stamp = await takeStamps(sql, tenantId, 1)
  await sql.query(
    `update users set status = $1, last_modified = $2
     where id = $3 and tenant_id = $4 and status = $5`,
    [USER_STATUS.ACTIVE, stamp, userId, tenantId, USER_STATUS.PENDING_PASSWORD],
  )
}
