import { buildNumberOf, RUNTIME_CONFIG_PATH } from '@corvane/shared/records'
import type { FastifyInstance } from 'fastify'
import appFile from '../../../mobile/app.json' with { type: 'json' }
import type { Settings } from '../settings'

/** Long enough for a page of a pull over a slow mobile network. */
const REQUEST_TIMEOUT = 30_000

/** Tells a page what a phone knows from its host; its API is where the page came from. */
export function addRuntimeConfigRoute(
  http: FastifyInstance,
  { environment, customerServiceUrl }: Pick<Settings, 'environment' | 'customerServiceUrl'>,
): void {
  const { version } = appFile.expo
  const config = {
    environment,
    requestTimeoutMs: REQUEST_TIMEOUT,
    customerServiceKfUrl: customerServiceUrl,
    // Pages know their own version. Browsers may still keep some that were built without it.
    appVersion: version,
    buildNumber: buildNumberOf(version),
  }
  http.get(RUNTIME_CONFIG_PATH, (_request, reply) =>
    reply.header('cache-control', 'no-cache').send(config),
  )
}
