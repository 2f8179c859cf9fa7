import { type AppEnv, normalizeAppVersion } from '@corvane/shared/records'
import type { FastifyInstance } from 'fastify'
import packageFile from '../../package.json' with { type: 'json' }

/** Long enough for a page of a pull over a slow mobile network. */
const REQUEST_TIMEOUT = 30_000

/** Tells a page what a phone knows from its build; its API is where the page came from. */
export function addRuntimeConfigRoute(http: FastifyInstance, environment: AppEnv): void {
  const config = {
    environment,
    requestTimeoutMs: REQUEST_TIMEOUT,
    appVersion: packageFile.version,
    buildNumber: buildNumberOf(packageFile.version),
  }
  http.get('/runtime-config.json', (_request, reply) =>
    reply.header('cache-control', 'no-cache').send(config),
  )
}

/** Grows with each version, as a phone's does: 1.4.2 is 10402. */
function buildNumberOf(version: string): number {
  const [major, minor, patch] = normalizeAppVersion(version) ?? [0, 0, 1]
  return major * 10_000 + minor * 100 + patch
}
