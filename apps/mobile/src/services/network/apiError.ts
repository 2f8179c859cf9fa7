/** What a failed request of the server was about, and what it means for the session on this device. */

import { type AppVersionPolicy, safeParseAppVersionPolicyData } from '@corvane/shared/records'
import { z } from 'zod'

/**
 * Describes an effect as plain data. Building an error carries nothing out; postStream, for one,
 * has the effect applied before it throws.
 */
export type SessionSideEffect =
  | { readonly kind: 'none' }
  | {
      readonly kind: 'invalidate_session'
      readonly reason: 'http_401_expired' | 'http_401_unauthorized'
      readonly emitEvent: 'sessionExpired'
    }
  | { readonly kind: 'security_wipe'; readonly reason: 'access_revoked_403' }
  | { readonly kind: 'force_upgrade'; readonly policy: AppVersionPolicy | undefined }

interface Details {
  readonly message: string
  /** Undefined when no answer came. */
  readonly status?: number | undefined
  readonly code?: string | undefined
  readonly responseBody?: unknown
  readonly sessionSideEffect?: SessionSideEffect
  readonly cause?: unknown
}

export class ApiClientError extends Error {
  readonly status: number | undefined
  /** The server's name for the refusal, or ERR_CANCELED for a request that was given up. */
  readonly code: string | undefined
  readonly responseBody: unknown
  /**
   * Repeats the status and the body in nested form, so both ways of reading them give the same
   * values.
   */
  readonly response: { readonly status: number | undefined; readonly data: unknown }
  readonly sessionSideEffect: SessionSideEffect

  constructor(details: Details) {
    super(details.message, { cause: details.cause })
    this.name = 'ApiClientError'
    this.status = details.status
    this.code = details.code
    this.responseBody = details.responseBody
    this.response = { status: details.status, data: details.responseBody }
    // An error leaves the session alone unless its maker names an effect.
    this.sessionSideEffect = details.sessionSideEffect ?? { kind: 'none' }
  }
}

export function isApiClientError(value: unknown): value is ApiClientError {
  return value instanceof ApiClientError
}

/**
 * A field of the wrong type counts as absent without spoiling the others: a body with message 5
 * and code X still yields the code X.
 */
const optionalText = z.string().optional().catch(undefined)
/**
 * A body that is no object, such as null or plain text, gives an empty object, so a strange answer
 * can't make the parsing throw in place of the real failure.
 */
const failureSchema = z
  .object({ message: optionalText, error: optionalText, code: optionalText, data: z.unknown() })
  .partial()
  .catch({})

/**
 * The message of the body comes first, then its error field, then the fallback. The untouched body
 * is kept in the result for callers that need more of it.
 */
export function buildHttpError(
  status: number,
  responseBody: unknown,
  fallback = '请求失败',
): ApiClientError {
  const { message, error, code, data } = failureSchema.parse(responseBody)
  return new ApiClientError({
    message: message ?? error ?? fallback,
    status,
    code,
    responseBody,
    sessionSideEffect: sideEffectOf(`${status} ${code}`, data),
  })
}

/**
 * Status and code must both match, so a 401 or 403 with an unlisted code keeps the session. An
 * answer of 502 without a code is looked up as "502 undefined" and ends at none.
 */
function sideEffectOf(refusal: string, data: unknown): SessionSideEffect {
  switch (refusal) {
    case '401 AUTH_EXPIRED':
      return endOfSession('http_401_expired')
    case '401 AUTH_UNAUTHORIZED':
      return endOfSession('http_401_unauthorized')
    case '403 AUTH_USER_DISABLED':
    case '403 AUTH_USER_DELETED':
      return { kind: 'security_wipe', reason: 'access_revoked_403' }
    case '426 CLIENT_VERSION_TOO_OLD':
      // A policy that can't be read becomes undefined, and the upgrade is demanded all the same.
      return { kind: 'force_upgrade', policy: safeParseAppVersionPolicyData(data).data }
    default:
      return { kind: 'none' }
  }
}

function endOfSession(reason: 'http_401_expired' | 'http_401_unauthorized'): SessionSideEffect {
  return { kind: 'invalidate_session', reason, emitEvent: 'sessionExpired' }
}
