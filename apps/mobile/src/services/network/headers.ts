import { getRuntimeConfig, resolveAppPlatform } from '../config/runtimeConfig'
import type { SessionUser } from '../session/credentials'

/** Who asks, with which version and in which shop. What the caller set under the same names doesn't count. */
export function buildAuthHeaders(
  user: SessionUser | undefined,
  extra: Readonly<Record<string, string>> = {},
): Headers {
  const { appVersion, buildNumber, environment } = getRuntimeConfig()
  const headers = new Headers(extra)
  headers.set('x-app-platform', resolveAppPlatform())
  headers.set('x-app-version', appVersion)
  headers.set('x-app-version-code', String(buildNumber))
  headers.set('x-app-env', environment)
  headers.delete('Authorization')
  headers.delete('x-shop-id')
  if (user) {
    headers.set('Authorization', `Bearer ${user.token}`)
    headers.set('x-shop-id', user.shopId)
  }
  return headers
}
