import type { AppEnv } from '@corvane/shared/records'
import Fastify, { type FastifyError, type FastifyInstance, type FastifyReply } from 'fastify'
import { failure } from './envelope'
import { acceptJsonBodies } from './jsonBodies'
import { type LogStream, logOptions } from './log'

/** Virtual printers, which stand on this machine and speak WebSocket, only exist while developing. */
const PRINTERS = { development: ' ws://127.0.0.1:*', production: '' } as const

const headersFor = (environment: AppEnv) => ({
  // The browser opens the local database only to pages that are isolated from others.
  'cross-origin-opener-policy': 'same-origin',
  'cross-origin-embedder-policy': 'credentialless',
  'cross-origin-resource-policy': 'same-origin',
  'x-content-type-options': 'nosniff',
  'referrer-policy': 'same-origin',
  'content-security-policy': [
    "default-src 'self'",
    "script-src 'self' 'wasm-unsafe-eval'",
    "worker-src 'self' blob:",
    // The style toolkit writes its rules into the page.
    "style-src 'self' 'unsafe-inline'",
    "img-src 'self' blob: data:",
    "media-src 'self' blob:",
    "font-src 'self' data:",
    `connect-src 'self' blob: data:${PRINTERS[environment]}`,
    "object-src 'none'",
    "base-uri 'self'",
    "form-action 'self'",
    "frame-ancestors 'none'",
  ].join('; '),
})

/** The database refuses the character 0, even in a question. */
const UNSTORABLE = Object.assign(new Error('An address holds the character 0'), { statusCode: 400 })

/** The HTTP server without its routes: headers, envelopes and log that hold for all of them. */
export function createHttp(
  logStream?: LogStream,
  environment: AppEnv = 'production',
): FastifyInstance {
  const headers = headersFor(environment)
  const http = Fastify({
    logger: logOptions(logStream),
    // Behind a proxy on this machine, callers are told apart by the address that it hands on.
    trustProxy: 'loopback',
    // Devices give up after a minute; a body that never ends would keep its connection for good.
    requestTimeout: 60_000,
    // Requests on open connections are still answered while the server closes.
    return503OnClosing: false,
    frameworkErrors: (error, _request, reply) => {
      setHeaders(reply, headers)
      sendError(error, reply)
    },
    // What isn't HTTP, or has too long headers, never becomes a request.
    clientErrorHandler: (_error, socket) => {
      if (socket.writable) socket.write('HTTP/1.1 400 Bad Request\r\nConnection: close\r\n\r\n')
      socket.destroy()
    },
  })
  acceptJsonBodies(http)
  http.addHook('onRequest', async (_request, reply) => setHeaders(reply, headers))
  http.addHook('onRequest', async ({ url }) => {
    if (url.includes('%00')) throw UNSTORABLE
  })
  http.setErrorHandler<FastifyError>((error, _request, reply) => sendError(error, reply))
  return http
}

/** Sets them below Fastify's own, so that any later header of the same name wins. */
function setHeaders(reply: FastifyReply, headers: Readonly<Record<string, string>>): void {
  for (const [name, value] of Object.entries(headers)) reply.raw.setHeader(name, value)
}

function sendError(error: FastifyError, reply: FastifyReply): void {
  const status = error.statusCode ?? 500
  if (status >= 400 && status < 500) {
    reply.code(status).send(failure('INVALID_PARAMETER', '请求无效'))
    return
  }
  reply.log.error({ err: error, req: reply.request }, 'A request failed')
  reply.code(500).send(failure('INTERNAL_ERROR', '服务异常，请稍后重试'))
}
