import { type AppEnv, buildNumberOf, RUNTIME_CONFIG_PATH } from '@corvane/shared/records'
import type { FastifyInstance } from 'fastify'
import packageFile from '../../package.json' with { type: 'json' }

/** Long enough for a page of a pull over a slow mobile network. */
const REQUEST_TIMEOUT = 30_000

/** Tells a page what a phone knows from its host; its API is where the page came from. */
export function addRuntimeConfigRoute(http: FastifyInstance, environment: AppEnv): void {
  const config = {
    environment,
    requestTimeoutMs: REQUEST_TIMEOUT,
    // Pages know their own version. Browsers may still keep some that were built without it.
    appVersion: packageFile.version,
    buildNumber: buildNumberOf(packageFile.version),
  }
  http.get(RUNTIME_CONFIG_PATH, (_request, reply) =>
    reply.header('cache-control', 'no-cache').send(config),
  )
}
