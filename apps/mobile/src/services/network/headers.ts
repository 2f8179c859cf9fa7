import { REQUEST_HEADERS } from '@corvane/shared/records'
import { getRuntimeConfig, resolveAppPlatform } from '../config/runtimeConfig'
import type { SessionUser } from '../session/credentials'

/** Who asks, with which version and in which shop. What the caller set under the same names doesn't count. */
export function buildAuthHeaders(
  user: SessionUser | undefined,
  extra: Readonly<Record<string, string>> = {},
): Headers {
  const { appVersion, buildNumber, environment } = getRuntimeConfig()
  const headers = new Headers(extra)
  headers.set(REQUEST_HEADERS.appPlatform, resolveAppPlatform())
  headers.set(REQUEST_HEADERS.appVersion, appVersion)
  headers.set(REQUEST_HEADERS.appVersionCode, String(buildNumber))
  headers.set(REQUEST_HEADERS.appEnv, environment)
  headers.delete('Authorization')
  headers.delete(REQUEST_HEADERS.shopId)
  if (user) {
    headers.set('Authorization', `Bearer ${user.token}`)
    headers.set(REQUEST_HEADERS.shopId, user.shopId)
  }
  return headers
}
