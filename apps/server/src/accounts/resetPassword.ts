import type { Database } from '../database/database'
import type { Attempt } from './attempts'
import { hashInTurn } from './doorQueue'
import { activateUser } from './passwords'
import { Refusal } from './refusal'
import { hashSecret } from './secrets'
import { closeSessions, readSession } from './sessions'
import { type SignedIn, signInByPhone } from './signIn'
import { checkSmsCode } from './smsCodes'

interface Reset extends Attempt {
  readonly code: string
  readonly newPassword: string
  /** Of a device that is signed in already, perhaps by somebody else. */
  readonly token: string | undefined
}

/** Whoever has the phone in hand comes in with a new password, and whoever knew the old one is out. */
export async function resetPassword(
  database: Database,
  { newPassword, token, ...attempt }: Reset,
): Promise<SignedIn | Refusal> {
  const proof = await checkSmsCode(database, attempt)
  if (proof instanceof Refusal) return proof
  const passwordHash = await hashInTurn(0, () => hashSecret(newPassword))
  if (passwordHash instanceof Refusal) return passwordHash
  return database.transaction(async (sql) => {
    const signedIn = await signInByPhone(sql, proof, attempt.deviceId)
    if (signedIn instanceof Refusal) return signedIn
    const { id, tenantId } = signedIn.user
    // Of the devices that may guess on their own account, the one that has just signed in is left.
    await sql.query(
      `update account set password_hash = $1, devices = devices[:1]
       where user_id = $2`,
      [passwordHash, id],
    )
    if (signedIn.needsPasswordSetup) await activateUser(sql, id, tenantId)
    const isSignedIn = token && (await readSession(sql, token))?.userId === id
    const session = { token: isSignedIn ? token : signedIn.token, needsPasswordSetup: false }
    await closeSessions(sql, id, session.token)
    return { ...signedIn, ...session }
  })
}
