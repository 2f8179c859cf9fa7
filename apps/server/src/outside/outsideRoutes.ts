/** What needs services outside this server. Until one is connected, devices are told so and go on without. */

import { ASR_RELAY_WS_PATH } from '@corvane/shared/recognition'
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { answer, Refusal } from '../accounts/refusal'
import { success } from '../http/envelope'

export function addOutsideRoutes(http: FastifyInstance): void {
  const refuseSpeech = async (_request: FastifyRequest, reply: FastifyReply) =>
    answer(reply, new Refusal(503, 'SERVICE_UNAVAILABLE', { message: '云端语音识别暂未开通' }))
  // At once: the handler of a WebSocket would only run after it was opened.
  http.get(ASR_RELAY_WS_PATH, { onRequest: refuseSpeech }, refuseSpeech)
  // There is never a newer bundle than the one that came with the application.
  http.get('/hot-updater/*', (_request, reply) =>
    reply.header('cache-control', 'no-store').send(success(null)),
  )
}
