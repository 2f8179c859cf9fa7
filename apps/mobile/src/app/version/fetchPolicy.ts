import { type AppVersionPolicy, parseAppVersionPolicyResponse } from '@corvane/shared/records'
import { ENDPOINTS } from '../config/endpoints'
import { resolveAppPlatform } from '../config/runtimeConfig'
import { apiClient, requestJson } from '../network/restClient'

export async function fetchAppVersionPolicy(): Promise<AppVersionPolicy> {
  const answer = await requestJson(apiClient, {
    url: ENDPOINTS.system.appVersionPolicy,
    params: { platform: resolveAppPlatform() },
    skipSessionSideEffects: true,
  })
  return parseAppVersionPolicyResponse(answer).data
}
