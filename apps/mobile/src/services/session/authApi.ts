/** What the device asks the server about accounts, sessions and the shops of a business. */

import {
  type authLoginResponseDataSchema,
  ENDPOINTS,
  parseAuthProfileResponseData,
  parseAuthSessionStatusResponse,
  parseSystemShop,
  type SystemShop,
  safeParseAuthLoginResponseData,
} from '@corvane/shared/records'
import { z } from 'zod'
import { getDeviceId } from '../config/deviceId'
import { apiClient, type RestRequest, requestJson } from '../network/restClient'

export type SignInAnswer = z.infer<typeof authLoginResponseDataSchema>
/**
 * Taken from the object itself, so a changed signature in `api` reaches whatever is typed with it.
 */
export type AuthApi = typeof api

interface SmsProof {
  readonly phone: string
  readonly code: string
}

export interface PasswordReset extends SmsProof {
  readonly newPassword: string
}

interface Registration extends SmsProof {
  readonly inviterPhone?: string | undefined
}

/**
 * `parse` throws when `success` is missing, but an answer with `success: false` passes: the caller
 * has to look at it.
 */
const sentCodeSchema = z.object({
  success: z.boolean(),
  message: z.string().optional(),
  code: z.string().optional(),
})

export const api = {
  login: (username: string, password: string, signal: AbortSignal) =>
    signIn(ENDPOINTS.auth.login, { username, password }, signal),

  smsLogin: (proof: SmsProof, signal: AbortSignal) =>
    signIn(ENDPOINTS.auth.smsLogin, proof, signal),

  smsRegister: (registration: Registration, signal: AbortSignal) =>
    signIn(ENDPOINTS.auth.smsRegister, registration, signal),

  /** A device that is signed in keeps its session, any other gets one. */
  resetPassword: (reset: PasswordReset, signal?: AbortSignal) =>
    signIn(ENDPOINTS.auth.resetPassword, reset, signal),

  // Takes no signal, so ending the session does not cancel this request as it can a sign-in given
  // one from `authRequests`.
  async sendSmsCode(phone: string, purpose: 'login' | 'register') {
    return sentCodeSchema.parse(await post(ENDPOINTS.auth.sendSmsCode, { phone, purpose }))
  },

  // Resolves once the request has gone through; the body of the answer is dropped unread.
  async setInitialPassword(password: string, signal: AbortSignal): Promise<void> {
    await post(ENDPOINTS.auth.setInitialPassword, { password }, signal)
  },

  async checkSessionStatus() {
    return parseAuthSessionStatusResponse(await ask({ url: ENDPOINTS.auth.sessionStatus })).data
  },

  async getProfile() {
    return parseAuthProfileResponseData(await ask({ url: ENDPOINTS.auth.profile })).user
  },

  async logout(): Promise<void> {
    await post(ENDPOINTS.auth.logout, {})
  },

  async deleteAccount(): Promise<void> {
    await ask({ url: ENDPOINTS.auth.deleteAccount, method: 'DELETE' })
  },

  async createShopInTenant(shop: { readonly name: string }): Promise<SystemShop> {
    return parseSystemShop(await post(ENDPOINTS.system.shops, shop))
  },

  async updateShop(shopId: string, shop: { readonly name: string }): Promise<void> {
    // Encoded so that an id stays one segment of the path: `a/b` becomes `a%2Fb` and cannot
    // address another resource.
    const url = `${ENDPOINTS.system.shops}/${encodeURIComponent(shopId)}`
    await ask({ url, method: 'PATCH', body: shop })
  },
}

/**
 * All four ways in end here, so each sends the device with its own fields and has its answer
 * checked alike. The device fields are spread last and would win over fields of the same name in
 * `body`. The request starts only after the device id has been read; a failure there rejects
 * before anything is sent.
 */
async function signIn(url: string, body: object, signal?: AbortSignal): Promise<SignInAnswer> {
  const device = { deviceId: await getDeviceId(), deviceType: 'mobile' }
  const answer = safeParseAuthLoginResponseData(await post(url, { ...body, ...device }, signal))
  // The first `data` is what the parser returns on success, the second a field of the answer
  // itself.
  if (answer.success) return answer.data.data
  // Only an answer of the wrong shape gets here. Failures of the request pass through `await post`
  // unchanged, so callers can still tell a refusal by the server from this.
  throw new Error('Invalid login response')
}

function post(url: string, body: object, signal?: AbortSignal): Promise<unknown> {
  return ask({ url, method: 'POST', body, signal })
}

/**
 * The result stays `unknown`, so a method that returns something from it has to parse it first.
 */
function ask(request: RestRequest): Promise<unknown> {
  return requestJson(apiClient, request)
}
