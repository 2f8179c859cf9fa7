import { API_ENDPOINTS } from '@corvane/shared/records'
import {
  isMobileSchemaVersionSupported,
  SYNC_ERROR_CODES,
  type SyncChanges,
  type SyncPushAnswer,
  syncPullRequestSchema,
  syncPushRequestSchema,
} from '@corvane/shared/sync'
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import type { Caller } from '../accounts/caller'
import { identifyCaller, identifyCallers } from '../accounts/identifyCaller'
import { answer, Refusal, readInput } from '../accounts/refusal'
import type { Database, Sql } from '../database/database'
import type { Hints } from '../hints/hints'
import { createBatches } from './batches'
import { compressAnswer } from './compressAnswer'
import { pullChanges } from './pull'
import { pushTogether } from './push'

/** A push is one request, however long the device was without a network. */
const PUSH_LIMIT = 64 * 1024 * 1024
/** Of the pushes that share a transaction: other tenants may have to wait for it. */
const BATCH_ROWS = 200

export function addSyncRoutes(http: FastifyInstance, database: Database, hints: Hints): void {
  http.post(API_ENDPOINTS.SYNC.PULL, { onSend: compressAnswer }, async (request, reply) => {
    const caller = await identifyCaller(database, request)
    if (caller instanceof Refusal) return answer(reply, caller)
    const input = refuseOldDevice(readInput(syncPullRequestSchema, request.body))
    if (input instanceof Refusal) return answer(reply, input)
    const page = await pullChanges(database, caller, input)
    return page ? answer(reply, page) : refuseCursor(reply)
  })
  addPushRoute(http, database, hints)
}

interface Push {
  readonly request: FastifyRequest
  readonly changes: SyncChanges
}

function addPushRoute(http: FastifyInstance, database: Database, hints: Hints): void {
  const batches = createBatches<Push, SyncPushAnswer>({
    sizeOf: ({ changes }) => countRows(changes),
    room: BATCH_ROWS,
    store: (tenantId, pushes) =>
      pushTogether(
        database,
        tenantId,
        pushes.map(({ changes }) => changes),
        { log: http.log, identify: (sql) => identifyAgain(sql, pushes) },
      ),
  })
  const callers = new WeakMap<FastifyRequest, Promise<Caller | Refusal>>()
  const identifyOnce = (request: FastifyRequest) => {
    const caller = callers.get(request) ?? identifyCaller(database, request)
    callers.set(request, caller)
    return caller
  }
  /** Before the body is read: only members may send so much. */
  const refuseStrangers = async (request: FastifyRequest, reply: FastifyReply) => {
    const caller = await identifyOnce(request)
    if (caller instanceof Refusal) answer(reply, caller)
  }
  const options = { bodyLimit: PUSH_LIMIT, onRequest: refuseStrangers }
  http.post(API_ENDPOINTS.SYNC.PUSH, options, async (request, reply) => {
    const caller = await identifyOnce(request)
    if (caller instanceof Refusal) return answer(reply, caller)
    const input = refuseOldDevice(readInput(syncPushRequestSchema, request.body))
    if (input instanceof Refusal) return answer(reply, input)
    const { changes } = input
    const outcome = await batches.add(caller.tenantId, { request, changes })
    if (countRows(changes) > countHeld(outcome)) hints.announce(caller)
    return answer(reply, outcome)
  })
}

async function identifyAgain(sql: Sql, pushes: readonly Push[]) {
  const requests = pushes.map(({ request }) => request)
  const callers = await identifyCallers(sql, requests)
  return callers.map((caller) => (caller instanceof Refusal ? undefined : caller))
}

function refuseOldDevice<Input extends { readonly schemaVersion: number }>(
  input: Input | Refusal,
): Input | Refusal {
  if (input instanceof Refusal || isMobileSchemaVersionSupported(input.schemaVersion)) return input
  return new Refusal(426, 'CLIENT_VERSION_TOO_OLD')
}

function countRows(changes: SyncChanges): number {
  return Object.values(changes)
    .flatMap(({ created, updated, deleted }) => [created, updated, deleted])
    .reduce((sum, { length }) => sum + length, 0)
}

function countHeld({ heldIds }: SyncPushAnswer): number {
  return Object.values(heldIds).reduce((sum, { length }) => sum + length, 0)
}

/** The device drops its cursor and begins the pull anew. */
function refuseCursor(reply: FastifyReply): FastifyReply {
  const code = SYNC_ERROR_CODES.INVALID_PULL_CURSOR
  return reply.code(400).send({ success: false, code, message: '同步进度已失效，将重新开始' })
}
