import { USER_STATUS } from '@corvane/shared/records'
import type { Database } from '../database/database'
import { takeStamps } from '../database/stamps'
import { forgetAttempts, isWithinLimit, type Limit } from './attempts'
import type { Member } from './members'
import { Refusal } from './refusal'
import { hashSecret, matchesSecret } from './secrets'
import { hashToken } from './tokens'

const ATTEMPTS: Limit = { of: 'password for', most: 10, seconds: 900 }
const FROM_ADDRESS: Limit = { of: 'password from', most: 200, seconds: 900 }
/** More than one address has in a day. */
const A_DAY: Limit = { of: 'any password for', most: 1_000, seconds: 86_400 }

export interface PasswordAttempt {
  readonly phone: string
  readonly password: string
  readonly address: string
  readonly deviceId?: string | undefined
}

/** The user whose phone and password these are. */
export async function checkPassword(
  database: Database,
  { phone, password, address, deviceId = '' }: PasswordAttempt,
): Promise<string | Refusal> {
  const device = hashToken(deviceId)
  const [account] = await database.query<{
    readonly user_id: string
    readonly password_hash: string | null
    readonly is_known: boolean
  }>('select user_id, password_hash, $2 = any(devices) as is_known from account where phone = $1', [
    phone,
    device,
  ])
  // A device that has signed in before has attempts of its own: behind some proxies, strangers share its address.
  const source = `${phone} from ${account?.is_known ? device : address}`
  const limits: (readonly [Limit, string])[] = [[ATTEMPTS, source]]
  if (!account?.is_known) limits.push([FROM_ADDRESS, address], [A_DAY, phone])
  for (const [limit, subject] of limits) {
    if (!(await isWithinLimit(database, limit, subject))) return tooManyPasswords(limit)
  }
  const isRight = await matchesSecret(password, account?.password_hash ?? null)
  if (!account || !isRight) return new Refusal(401, 'AUTH_INVALID_CREDENTIALS')
  await forgetAttempts(database, ATTEMPTS, source)
  return account.user_id
}

function tooManyPasswords(limit: Limit): Refusal {
  const nextTry = limit === A_DAY ? '明天' : '15分钟后'
  const message = `密码尝试次数过多，请${nextTry}再试，或用短信验证码登录`
  return new Refusal(429, 'AUTH_USER_LOCKED', { message })
}

/** Sets the password of a user who has none; the same once more is fine, as the first answer may be lost. */
export async function setFirstPassword(
  database: Database,
  { userId, tenantId, phone, hasPassword }: Member,
  { password, address }: Omit<PasswordAttempt, 'phone'>,
): Promise<Refusal | undefined> {
  const isSet = new Refusal(409, 'INVALID_STATUS_TRANSITION', {
    message: '密码已设置，请重新登录',
  })
  if (hasPassword) {
    const owner = await checkPassword(database, { phone, password, address })
    return owner === userId ? undefined : isSet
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
