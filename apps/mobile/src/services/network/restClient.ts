/** Every request that expects one JSON answer of the server. */

import { parseStoredJson, REQUEST_HEADERS } from '@corvane/shared/records'
import { getRuntimeConfig } from '../config/runtimeConfig'
import { type SessionUser, secureStorage } from '../session/credentials'
import { ApiClientError, buildHttpError } from './apiError'
import { buildAuthHeaders } from './headers'
import { recordServerTime } from './serverTime'
import { applySessionSideEffects } from './sideEffects'

export interface RestRequest {
  /** A path of `ENDPOINTS`. */
  readonly url: string
  readonly method?: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE' | undefined
  readonly params?: Readonly<Record<string, string | number | boolean | undefined>> | undefined
  /** Sent as JSON. */
  readonly body?: unknown
  /** May name another shop of the user with x-shop-id. */
  readonly headers?: Readonly<Record<string, string>> | undefined
  readonly signal?: AbortSignal | undefined
  /** For a request that carries more than the usual time allows. */
  readonly timeoutMs?: number | undefined
  /** The token of the session that this request belongs to: it is never sent for another one. */
  readonly sessionToken?: string | undefined
}

export type RestAnswer =
  | { readonly body: unknown }
  | { readonly error: ApiClientError; readonly sentToken: string | undefined }

export type RestClient = (request: RestRequest) => Promise<RestAnswer>

interface JsonRequest extends RestRequest {
  /** The refusal of this request doesn't end the session, whatever it says. */
  readonly skipSessionSideEffects?: boolean | undefined
}

/** The answer's body. Every failure is an `ApiClientError`; what it means for the session is done by then. */
export async function requestJson(client: RestClient, request: JsonRequest): Promise<unknown> {
  const answer = await client(request)
  if ('body' in answer) return answer.body
  const { error, sentToken } = answer
  if (!request.skipSessionSideEffects) {
    await applySessionSideEffects(error.sessionSideEffect, sentToken)
  }
  throw error
}

export const apiClient: RestClient = async (request) => {
  const user = await secureStorage.getUser()
  const sentToken = user?.token
  if (request.sessionToken !== undefined && request.sessionToken !== sentToken) {
    return { error: cancelled('The session of this request has ended'), sentToken }
  }
  const timeout = AbortSignal.timeout(request.timeoutMs ?? getRuntimeConfig().requestTimeoutMs)
  try {
    const response = await send(request, user, timeout)
    const text = await response.text()
    const body = parseStoredJson(text)
    // Whoever else answers in the server's place doesn't write JSON, and may have any clock.
    if (body !== undefined) void recordServerTime(response.headers.get('date'))
    if (!response.ok) {
      return { error: buildHttpError(response.status, body, `HTTP ${response.status}`), sentToken }
    }
    // A shop's Wi-Fi may answer every address with its own sign-in page.
    if (text && body === undefined) throw new Error('The answer is not JSON')
    return { body }
  } catch (cause) {
    return { error: describeNoAnswer(cause, request.signal, timeout), sentToken }
  }
}

function send(
  { url, method = 'GET', params, body, headers, signal }: RestRequest,
  user: SessionUser | undefined,
  timeout: AbortSignal,
): Promise<Response> {
  const allHeaders = buildAuthHeaders(user, { 'Content-Type': 'application/json', ...headers })
  const namedShop = new Headers(headers).get(REQUEST_HEADERS.shopId)
  if (namedShop) allHeaders.set(REQUEST_HEADERS.shopId, namedShop)
  return fetch(`${getRuntimeConfig().apiBaseUrl}${url}${queryOf(params)}`, {
    method,
    headers: allHeaders,
    signal: signal ? firstOf([signal, timeout]) : timeout,
    ...(body === undefined ? {} : { body: JSON.stringify(body) }),
  })
}

/** Safari has AbortSignal.any only since version 17.4. */
function firstOf(signals: readonly AbortSignal[]): AbortSignal {
  const first = new AbortController()
  for (const signal of signals) {
    const end = () => first.abort(signal.reason)
    if (signal.aborted) end()
    else signal.addEventListener('abort', end)
  }
  return first.signal
}

function queryOf(params: RestRequest['params'] = {}): string {
  const query = new URLSearchParams()
  for (const [name, value] of Object.entries(params)) {
    if (value !== undefined) query.append(name, String(value))
  }
  const text = query.toString()
  return text && `?${text}`
}

/** The texts are known to what words failures for the user. */
function describeNoAnswer(
  cause: unknown,
  signal: AbortSignal | undefined,
  timeout: AbortSignal,
): ApiClientError {
  if (signal?.aborted) return cancelled('canceled', cause)
  const message = timeout.aborted ? 'Request timeout' : 'Network request failed'
  return new ApiClientError({ message, cause })
}

function cancelled(message: string, cause?: unknown): ApiClientError {
  return new ApiClientError({ message, code: 'ERR_CANCELED', cause })
}
