/** Turns away applications that are too old to be trusted with the shop's data, and tells them what to install. */

import {
  APP_VERSION_POLICY_API_PATH,
  buildAppVersionPolicy,
  evaluateVersionGate,
  normalizeAppVersion,
  parseAppPlatform,
  type VersionGateConfig,
} from '@corvane/shared/records'
import type { FastifyInstance } from 'fastify'
import { answer, Refusal } from '../accounts/refusal'
import { StartFailure } from '../startFailure'

declare module 'fastify' {
  interface FastifyContextConfig {
    /** Answers requests that can't name a version, such as those for a picture. */
    readonly forAnyVersion?: true
  }
}

export function readVersionGate(environment: NodeJS.ProcessEnv): VersionGateConfig {
  return {
    androidMinVersion: readVersion(environment, 'CORVANE_ANDROID_MIN_VERSION'),
    iosMinVersion: readVersion(environment, 'CORVANE_IOS_MIN_VERSION'),
    recommendedVersion: readVersion(environment, 'CORVANE_RECOMMENDED_VERSION'),
    forceUpdateMessage: environment.CORVANE_FORCE_UPDATE_MESSAGE ?? '',
    suggestedUpdateMessage: environment.CORVANE_SUGGESTED_UPDATE_MESSAGE ?? '',
  }
}

export function addVersionGate(http: FastifyInstance, config: VersionGateConfig): void {
  http.addHook('onRequest', async ({ url, headers, routeOptions }, reply) => {
    if (!url.startsWith('/api/') || routeOptions.config?.forAnyVersion) return
    const gate = evaluateVersionGate({
      config,
      clientPlatform: parseAppPlatform(headers['x-app-platform']),
      installedVersion: String(headers['x-app-version']),
    })
    if (!gate.blocked) return
    return answer(reply, new Refusal(426, 'CLIENT_VERSION_TOO_OLD', { data: gate.policy }))
  })
  http.get<{ Querystring: { readonly platform?: unknown } }>(
    `/api${APP_VERSION_POLICY_API_PATH}`,
    { config: { forAnyVersion: true } },
    ({ query }, reply) =>
      answer(reply, buildAppVersionPolicy(config, parseAppPlatform(query.platform))),
  )
}

/** Devices can't read a policy with a wrong version in it, and would never hear of an update. */
function readVersion(environment: NodeJS.ProcessEnv, name: string): string {
  const version = environment[name] ?? ''
  if (version === '' || normalizeAppVersion(version)) return version
  throw new StartFailure('setting_wrong', `${name} is "${version}", not a version such as 1.4.2.`)
}
