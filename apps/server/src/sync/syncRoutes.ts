/*
 * Adds the routes for pull and push to the HTTP server. A pull first finds out who asks, then
 * checks the request and the version of the device, and only then reads a page; a refusal on the
 * way is sent as the answer and ends the request.
 */
import { API_ENDPOINTS } from '@corvane/shared/records'
import { SYNC_ERROR_CODES, syncPullRequestSchema } from '@corvane/shared/sync'
import type { FastifyInstance, FastifyReply } from 'fastify'
import { identifyCaller } from '../accounts/identifyCaller'
import { answer, Refusal, readInput } from '../accounts/refusal'
import type { Database } from '../database/database'
import type { Hints } from '../hints/hints'
import { compressAnswer } from './compressAnswer'
import { refuseOldDevice } from './oldDevices'
import { pullChanges } from './pull/pull'
import { addPushRoute } from './pushRoute'

export function addSyncRoutes(http: FastifyInstance, database: Database, hints: Hints): void {
  // One for all pulls: they share its questions.
  const reads = database.reads()
  http.post(API_ENDPOINTS.SYNC.PULL, { onSend: compressAnswer }, async (request, reply) => {
    const caller = await identifyCaller(reads, request)
    if (caller instanceof Refusal) return answer(reply, caller)
    const input = refuseOldDevice(readInput(syncPullRequestSchema, request.body))
    if (input instanceof Refusal) return answer(reply, input)
    // The shared `reads` only identifies the caller. The page is read through a reader for the
    // caller's own tenant, which is why the caller must be known by now.
    const page = await pullChanges(database.reads(caller.tenantId), caller, input)
    return page ? answer(reply, page) : refuseCursor(reply)
  })
  addPushRoute(http, database, hints)
}

/** The device drops its cursor and begins the pull anew. */
function refuseCursor(reply: FastifyReply): FastifyReply {
  const code = SYNC_ERROR_CODES.INVALID_PULL_CURSOR
  return reply.code(400).send({ success: false, code, message: '同步进度已失效，将重新开始' })
}
