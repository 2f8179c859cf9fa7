/** Turns away applications that are too old to be trusted with the shop's data, and tells them what to install. */

import {
  buildAppVersionPolicy,
  ENDPOINTS,
  evaluateVersionGate,
  parseAppPlatform,
  REQUEST_HEADERS,
  type VersionGateConfig,
} from '@corvane/shared/records'
import type { FastifyInstance } from 'fastify'
import { answer, Refusal } from '../accounts/refusal'

declare module 'fastify' {
  interface FastifyContextConfig {
    /** Answers requests that can't name a version, such as those for a picture. */
    readonly forAnyVersion?: true
  }
}

export function addVersionGate(http: FastifyInstance, config: VersionGateConfig): void {
  http.addHook('onRequest', async ({ url, headers, routeOptions }, reply) => {
    if (!url.startsWith('/api/') || routeOptions.config?.forAnyVersion) return
    const gate = evaluateVersionGate({
      config,
      clientPlatform: parseAppPlatform(headers[REQUEST_HEADERS.appPlatform]),
      installedVersion: String(headers[REQUEST_HEADERS.appVersion]),
    })
    if (!gate.blocked) return
    return answer(reply, new Refusal(426, 'CLIENT_VERSION_TOO_OLD', { data: gate.policy }))
  })
  http.get<{ Querystring: { readonly platform?: unknown } }>(
    ENDPOINTS.system.appVersionPolicy,
    { config: { forAnyVersion: true } },
    ({ query }, reply) =>
      answer(reply, buildAppVersionPolicy(config, parseAppPlatform(query.platform))),
  )
}
