/** What needs services outside this server. Until one is connected, devices are told so and go on without. */

import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { answer, Refusal } from '../accounts/refusal'
import { success } from '../http/envelope'

const UNAVAILABLE: Readonly<Record<string, string>> = {
  '/api/asr': '云端语音识别暂未开通',
}

export function addOutsideRoutes(http: FastifyInstance): void {
  for (const [path, message] of Object.entries(UNAVAILABLE)) {
    const refuse = async (_request: FastifyRequest, reply: FastifyReply) =>
      answer(reply, new Refusal(503, 'SERVICE_UNAVAILABLE', { message }))
    // Before the body is read: a photo need not arrive to be refused.
    http.all(path, { onRequest: refuse }, refuse)
    http.all(`${path}/*`, { onRequest: refuse }, refuse)
  }
  // There is never a newer bundle than the one that came with the application.
  http.get('/hot-updater/*', (_request, reply) =>
    reply.header('cache-control', 'no-store').send(success(null)),
  )
}
