/*
 * Posts with fetch and returns a successful response with its body unread. The user is read once,
 * and that reading supplies both the headers and the token passed along with a refusal's effects,
 * which ties the refusal to the session that asked.
 */
import { getRuntimeConfig } from '../config/runtimeConfig'
import { secureStorage } from '../session/credentials'
import { buildHttpError } from './apiError'
import { buildAuthHeaders } from './headers'
import { applySessionSideEffects } from './sideEffects'

interface StreamOptions {
  readonly headers?: Readonly<Record<string, string>> | undefined
  readonly signal?: AbortSignal | undefined
}

/** Sends JSON and gives the answer unread, so that the caller can follow it as it arrives. */
export async function postStream(
  path: string,
  body: unknown,
  { headers, signal }: StreamOptions = {},
): Promise<Response> {
  const user = await secureStorage.getUser()
  const allHeaders = buildAuthHeaders(user, headers)
  allHeaders.set('Content-Type', 'application/json')
  const response = await fetch(`${getRuntimeConfig().apiBaseUrl}${path}`, {
    method: 'POST',
    headers: allHeaders,
    body: JSON.stringify(body),
    signal: signal ?? null,
  })
  if (response.ok) return response
  // An answer that isn't JSON, such as a gateway's page, becomes undefined, and the message then
  // names the status.
  const answer: unknown = await response.json().catch(() => undefined)
  const error = buildHttpError(response.status, answer, `API 请求失败: ${response.status}`)
  // Awaited before the throw, so the session is dealt with when the caller hears of the failure.
  await applySessionSideEffects(error.sessionSideEffect, user?.token)
  throw error
}
