import {
  type AppVersionPolicy,
  ENDPOINTS,
  parseAppVersionPolicyResponse,
} from '@corvane/shared/records'
import { resolveAppPlatform } from '../../services/config/runtimeConfig'
import { apiClient, requestJson } from '../../services/network/restClient'

/** The start waits for the answer, and a shop's network may swallow the question. */
const PATIENCE = 5_000

export async function fetchAppVersionPolicy(): Promise<AppVersionPolicy> {
  const answer = await requestJson(apiClient, {
    url: ENDPOINTS.system.appVersionPolicy,
    params: { platform: resolveAppPlatform() },
    timeoutMs: PATIENCE,
    skipSessionSideEffects: true,
  })
  return parseAppVersionPolicyResponse(answer).data
}
