/** The three ways into the application; each ends with a new session. */

import {
  type authLoginResponseDataSchema,
  canonicalPhoneNumber,
  type loginSchema,
  type registerSchema,
  type smsLoginSchema,
  USER_STATUS,
  validateChinesePhone,
} from '@corvane/shared/records'
import type { z } from 'zod'
import type { Database, Sql } from '../database/database'
import { readMember } from './members'
import { createBusiness } from './newBusiness'
import { checkPassword } from './passwords'
import { describeUser } from './profile'
import { Refusal } from './refusal'
import { openSession } from './sessions'
import { checkSmsCode, type PhoneProof, spendSmsCode } from './smsCodes'
import { hashToken } from './tokens'
import { inviteInstead } from './unconfirmedStaff'

export type SignedIn = z.infer<typeof authLoginResponseDataSchema>

/** The user name is the phone, however it is spaced. */
export async function signInByPassword(
  database: Database,
  { username, password, deviceId }: z.infer<typeof loginSchema>,
  address: string,
): Promise<SignedIn | Refusal> {
  const phone = canonicalPhoneNumber(username)
  if (!validateChinesePhone(phone)) return new Refusal(401, 'AUTH_INVALID_CREDENTIALS')
  const proof = await checkPassword(database, { phone, password, address, deviceId })
  if (proof instanceof Refusal) return proof
  return database.transaction((sql) => signIn(sql, { ...proof, deviceId }))
}

export async function signInBySms(
  database: Database,
  { phone, code, deviceId }: z.infer<typeof smsLoginSchema>,
  address: string,
): Promise<SignedIn | Refusal> {
  const proof = await checkSmsCode(database, { phone, code, address, deviceId })
  if (proof instanceof Refusal) return proof
  return database.transaction((sql) => signInByPhone(sql, proof, deviceId))
}

export async function signInByPhone(
  sql: Sql,
  proof: PhoneProof,
  deviceId: string | undefined,
): Promise<SignedIn | Refusal> {
  const account = await findAccount(sql, proof.phone)
  // The code stays good for registering.
  if (!account) {
    return new Refusal(401, 'AUTH_USER_NOT_FOUND', { message: '该手机号尚未注册，请先注册' })
  }
  return (await spendSmsCode(sql, proof)) ?? signIn(sql, { userId: account.user_id, deviceId })
}

/** Opens a business of its own for the new user. */
export async function registerBySms(
  database: Database,
  { phone, code, inviterPhone, deviceId }: z.infer<typeof registerSchema>,
  address: string,
): Promise<SignedIn | Refusal> {
  const proof = await checkSmsCode(database, { phone, code, address, deviceId })
  if (proof instanceof Refusal) return proof
  const isTaken = new Refusal(409, 'ALREADY_EXISTS', { message: '该手机号已注册，请直接登录' })
  return database.transaction(async (sql) => {
    if ((await findAccount(sql, phone))?.is_confirmed) return isTaken
    const unspent = await spendSmsCode(sql, proof)
    if (unspent) return unspent
    await inviteInstead(sql, phone)
    const ownerName = `用户${phone.slice(-4)}`
    const business = await createBusiness(sql, {
      name: `${ownerName}的店铺`,
      shopName: '我的店铺',
      owner: { name: ownerName, phone, inviterPhone },
    })
    return business ? signIn(sql, { userId: business.ownerId, deviceId }) : isTaken
  })
}

interface Account {
  readonly user_id: string
  /** Its owner has signed in. */
  readonly is_confirmed: boolean
}

async function findAccount(sql: Sql, phone: string): Promise<Account | undefined> {
  const [account] = await sql.query<Account>(
    'select user_id, is_confirmed from account where phone = $1',
    [phone],
  )
  return account
}

/** An older one may still sign in, as a stranger. */
const MOST_DEVICES = 100

interface Entrant {
  readonly userId: string
  readonly deviceId: string | undefined
  /** Of the password that was right. */
  readonly passwordHash?: string
}

/**
 * A disabled account is refused with 401: 403 would make the device wipe its data, which may be a
 * colleague's unsent work.
 */
async function signIn(
  sql: Sql,
  { userId, deviceId, passwordHash }: Entrant,
): Promise<SignedIn | Refusal> {
  // Whoever moves to another business at this moment must not get the token of one and the profile of the other.
  await sql.query('select from users where id = $1 for share', [userId])
  const member = await readMember(sql, userId)
  if (!member) return new Refusal(401, 'AUTH_USER_NOT_FOUND')
  if (member.status === USER_STATUS.DISABLED) return new Refusal(401, 'AUTH_USER_DISABLED')
  const user = describeUser(member)
  if (user instanceof Refusal) return user
  // The password may have been changed while it was checked.
  const [account] = await sql.query(
    `update account set is_confirmed = true,
       devices = (array_prepend($2, array_remove(devices, $2)))[:${MOST_DEVICES}]
     where user_id = $1 and ($3::text is null or password_hash = $3)
     returning user_id`,
    [userId, deviceId ? hashToken(deviceId) : null, passwordHash ?? null],
  )
  if (!account) return new Refusal(401, 'AUTH_INVALID_CREDENTIALS')
  const token = await openSession(sql, userId)
  return { token, needsPasswordSetup: !member.hasPassword, user }
}
