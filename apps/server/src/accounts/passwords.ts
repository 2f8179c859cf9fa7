import { USER_STATUS } from '@corvane/shared/records'
import type { Database } from '../database/database'
import { takeStamps } from '../database/stamps'
import { forgetAttempts, isWithinLimit, type Limit } from './attempts'
import type { Member } from './members'
import { Refusal } from './refusal'
import { hashSecret, matchesSecret } from './secrets'

const ATTEMPTS: Limit = { of: 'password for', most: 10, seconds: 900 }

/** The user whose phone and password these are. */
export async function checkPassword(
  database: Database,
  phone: string,
  password: string,
): Promise<string | Refusal> {
  if (!(await isWithinLimit(database, ATTEMPTS, phone))) return tooManyPasswords()
  const [account] = await database.query<{
    readonly user_id: string
    readonly password_hash: string | null
  }>('select user_id, password_hash from account where phone = $1', [phone])
  const isRight = await matchesSecret(password, account?.password_hash ?? null)
  if (!account || !isRight) return new Refusal(401, 'AUTH_INVALID_CREDENTIALS')
  await forgetAttempts(database, ATTEMPTS, phone)
  return account.user_id
}

export function tooManyPasswords(): Refusal {
  const message = '密码尝试次数过多，请15分钟后再试，或用短信验证码登录'
  return new Refusal(429, 'AUTH_USER_LOCKED', { message })
}

/** Sets the password of a user who has none; the same once more is fine, as the first answer may be lost. */
export async function setFirstPassword(
  database: Database,
  { userId, tenantId, phone, hasPassword }: Member,
  password: string,
): Promise<Refusal | undefined> {
  const isSet = new Refusal(409, 'INVALID_STATUS_TRANSITION', {
    message: '密码已设置，请重新登录',
  })
  if (hasPassword) {
    return (await checkPassword(database, phone, password)) === userId ? undefined : isSet
  }
  const hash = await hashSecret(password)
  return database.transaction(async (sql) => {
    const [account] = await sql.query(
      `update account set password_hash = $1 where user_id = $2 and password_hash is null
       returning user_id`,
      [hash, userId],
    )
    if (!account) return isSet
    const stamp = await takeStamps(sql, tenantId, 1)
    // Somebody may have disabled the user a moment ago.
    await sql.query(
      `update users set status = $1, last_modified = $2
       where id = $3 and tenant_id = $4 and status = $5`,
      [USER_STATUS.ACTIVE, stamp, userId, tenantId, USER_STATUS.PENDING_PASSWORD],
    )
    return undefined
  })
}
