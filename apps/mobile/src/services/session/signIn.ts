/** The ways into the application. They differ in the request and in words, so they share one road. */

import { ERROR_MESSAGES, USER_STATUS } from '@corvane/shared/records'
import { createLogger } from '../../log/logger'
import { resetTenantFeatureFlags } from '../features/tenantFeatureFlags'
import type { AuthApi, PasswordReset, SignInAnswer } from './authApi'
import { createAuthAbortController, releaseAuthAbortController } from './authRequests'
import { setSessionUser, whileLoading } from './authState'
import { type SessionUser, secureStorage } from './credentials'
import { ownerOf, setLocalDataOwner } from './dataOwner'
import { beginFirstSync } from './firstSync'
import { bumpAuthSessionGeneration, isAuthSessionGenerationCurrent } from './generation'
import { prepareLocalDataForLogin } from './prepareLocalData'
import { type InSession, inSession, SessionMovedOn } from './sameSession'
import { isRequestCancelled, refusalOf } from './serverRefusal'
import type { SessionNeeds } from './sessionNeeds'

/**
 * The name goes into log lines, ownerCheck to prepareLocalDataForLogin and syncReason to
 * beginFirstSync; failure is shown when an error brings no words of its own. failureOf compares by
 * identity with WAYS.password, so pass an entry on as it is, not as a copy.
 */
const WAYS = {
  password: {
    name: 'login',
    ownerCheck: 'login',
    syncReason: 'post_login',
    failure: '登录失败，请稍后重试',
  },
  sms: {
    name: 'SMS login',
    ownerCheck: 'sms_login',
    syncReason: 'post_sms_login',
    failure: '登录失败，请稍后重试',
  },
  registration: {
    name: 'SMS register',
    ownerCheck: 'sms_register',
    syncReason: 'post_register',
    failure: '注册失败，请稍后重试',
  },
} as const

type Way = (typeof WAYS)[keyof typeof WAYS]

interface SignInAttempt {
  readonly way: Way
  readonly send: (signal: AbortSignal) => Promise<SignInAnswer>
}

const logger = createLogger('useAuthActions')

export function login(needs: SessionNeeds, username: string, password: string): Promise<void> {
  const send = (signal: AbortSignal) => needs.api.login(username, password, signal)
  return signIn(needs, { way: WAYS.password, send })
}

export function loginWithSms(needs: SessionNeeds, phone: string, code: string): Promise<void> {
  const send = (signal: AbortSignal) => needs.api.smsLogin({ phone, code }, signal)
  return signIn(needs, { way: WAYS.sms, send })
}

export function registerWithSms(
  needs: SessionNeeds,
  registration: Parameters<AuthApi['smsRegister']>[0],
): Promise<void> {
  const send = (signal: AbortSignal) => needs.api.smsRegister(registration, signal)
  return signIn(needs, { way: WAYS.registration, send })
}

/** For who has forgotten the password. */
export function resetPassword(needs: SessionNeeds, reset: PasswordReset): Promise<void> {
  // Takes the road of signIn, so a reset that succeeds also opens a session, with the owner check
  // and sync reason of a login by SMS.
  const send = (signal: AbortSignal) => needs.api.resetPassword(reset, signal)
  return signIn(needs, { way: WAYS.sms, send })
}

/** This device stays signed in, the user's others don't. */
export function changePassword({ api }: SessionNeeds, reset: PasswordReset): Promise<void> {
  return whileLoading(async () => {
    try {
      // The answer is dropped, and neither the generation nor the session user is touched here,
      // unlike in resetPassword.
      await api.resetPassword(reset)
    } catch (error) {
      logger.error('Changing the password failed', error)
      throw failureOf(error, WAYS.sms)
    }
  })
}

/** Ends silently when another session began or the request was cancelled; fails with words for the user. */
function signIn(needs: SessionNeeds, { way, send }: SignInAttempt): Promise<void> {
  // Raised before the request goes out: a later sign-in or shop switch raises it again, which
  // makes this attempt stale, and its late answer can't replace the newer session.
  const generation = bumpAuthSessionGeneration()
  const request = createAuthAbortController()
  const inThisSession = inSession(generation)
  return whileLoading(async () => {
    logger.info(`Attempting ${way.name}`)
    try {
      const answer = await inThisSession(send(request.signal))
      await enter(needs, { way, answer, inSession: inThisSession })
    } catch (error) {
      if (error instanceof SessionMovedOn) return logger.warn(`Skipped stale ${way.name}`)
      if (isRequestCancelled(error, request.signal)) return
      logger.error(`${way.name} failed`, error)
      // The failure may arrive after another session has begun; without this check it would sign
      // that one out.
      if (isAuthSessionGenerationCurrent(generation)) setSessionUser(undefined)
      throw failureOf(error, way)
    } finally {
      releaseAuthAbortController(request)
    }
  })
}

interface Entry {
  readonly way: Way
  readonly answer: SignInAnswer
  readonly inSession: InSession
}

async function enter(needs: SessionNeeds, { way, answer, inSession }: Entry): Promise<void> {
  const status = answer.needsPasswordSetup ? USER_STATUS.PENDING_PASSWORD : USER_STATUS.ACTIVE
  const user: SessionUser = { ...answer.user, token: answer.token, status }
  resetTenantFeatureFlags()
  // Stands outside the try because no credentials of this sign-in are stored yet: a failure here
  // leaves none to remove.
  await prepareLocalDataForLogin(needs, { user, reason: way.ownerCheck, inSession })
  try {
    const isStored = await inSession(secureStorage.setAuthCredentials(user.token, user))
    if (!isStored) throw new Error('登录凭证保存失败，请重试')
    await inSession(setLocalDataOwner(needs, ownerOf(user)))
  } catch (error) {
    // Reached when the credentials weren't saved, when the owner couldn't be recorded, and when
    // the session moved on during either step.
    await removeCredentials(user.token)
    throw error
  }
  // The user appears only after credentials and owner are stored. Nothing is awaited from here on,
  // so signing in doesn't wait for the first synchronisation.
  setSessionUser(user)
  if (!needs.sync.hasEverSynced()) needs.sync.reinitializeSync()
  beginFirstSync(needs, way.syncReason)
}

/** Else the next start would open the session of a sign-in that failed. */
async function removeCredentials(token: string): Promise<void> {
  // A newer sign-in may have stored its own token by now; the comparison keeps its credentials in
  // place.
  if ((await secureStorage.getToken()) === token) await secureStorage.clearAll()
}

/** Plain errors: of an API client error with status 401 screens would say that the session has ended. */
function failureOf(error: unknown, way: Way): Error {
  const refusal = refusalOf(error)
  // Without a refusal by the server, an error's own words reach the user, such as those that enter
  // throws for unsaved credentials.
  if (!refusal) return error instanceof Error && error.message ? error : new Error(way.failure)
  const { status, message } = refusal
  if (status !== 401) return new Error(message ?? way.failure)
  // For a 401 the password way has one fixed text, whatever the server says. The others show the
  // server's message, or the text about the code when it sent none. A refusal with status 500 and
  // no message has already left with way.failure.
  return new Error(
    way === WAYS.password
      ? ERROR_MESSAGES.AUTH_INVALID_CREDENTIALS
      : (message ?? '验证码错误或已过期'),
  )
}
