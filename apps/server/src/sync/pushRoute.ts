/*
 * Takes a device's push over HTTP, cuts it into parts and stores each together with other waiting
 * pushes of the same tenant. The caller is checked before the body is read, again in the handler,
 * and once more inside the transaction that stores the batch. Rows are read before a part joins
 * its batch, so that this work does not lengthen the transaction. Other devices are told only when
 * something was taken in.
 */
import { API_ENDPOINTS } from '@corvane/shared/records'
import {
  PUSH_LIMIT,
  type SyncChanges,
  type SyncPushAnswer,
  syncPushRequestSchema,
} from '@corvane/shared/sync'
import type { FastifyInstance, FastifyRequest } from 'fastify'
import { identifyCallers, readToken } from '../accounts/identifyCaller'
import { createRecentCallers } from '../accounts/recentCallers'
import { answer, Refusal, readInput } from '../accounts/refusal'
import { refuseBeforeBody } from '../accounts/withCaller'
import type { Database, Sql } from '../database/database'
import type { Hints } from '../hints/hints'
import { createBatches } from './batches'
import { compressAnswer } from './compressAnswer'
import { refuseOldDevice } from './oldDevices'
import { pushTogether } from './push'
import { readSentRows, type SentRow } from './rows/pushedRows'
import { storeInParts } from './storeInParts'

/** What a transaction stores at most, save for a single document: other tenants may have to wait for it. */
const BATCH_ROWS = 100

interface Push {
  /**
   * Kept beyond the handler's own check, because identifyAgain needs it once the batch has its
   * turn.
   */
  readonly request: FastifyRequest
  readonly changes: SyncChanges
  readonly sent: readonly SentRow[]
  /**
   * pushTogether compares it with the tenant's clock, and refuses the part if the device has seen
   * stamps that the database has lost.
   */
  readonly lastPulledAt: number
}

export function addPushRoute(http: FastifyInstance, database: Database, hints: Hints): void {
  const batches = createBatches<Push, SyncPushAnswer>({
    sizeOf: ({ changes }) => countRows(changes),
    room: BATCH_ROWS,
    store: (tenantId, pushes) =>
      pushTogether(database, tenantId, pushes, {
        log: http.log,
        identify: (sql) => identifyAgain(sql, pushes),
      }),
  })
  const identify = createRecentCallers(database)
  const options = {
    bodyLimit: PUSH_LIMIT,
    onRequest: refuseBeforeBody(identify),
    // As text, an answer that refuses 70,000 rows takes three times its size while it is sent.
    onSend: compressAnswer,
  }
  http.post(API_ENDPOINTS.SYNC.PUSH, options, async (request, reply) => {
    // Fastify reads the body between the onRequest hook and this handler, and a large one takes
    // its time.
    const caller = await identify(request)
    if (caller instanceof Refusal) return answer(reply, caller)
    // A body that doesn't fit the schema and a device that is too old both end as a Refusal, so
    // one check below covers them.
    const input = refuseOldDevice(readInput(syncPushRequestSchema, request.body))
    if (input instanceof Refusal) return answer(reply, input)
    const { changes, lastPulledAt } = input
    const { tenantId } = caller
    const outcome = await storeInParts(changes, BATCH_ROWS, async (part) =>
      batches.add(tenantId, {
        request,
        changes: part,
        sent: await readSentRows(tenantId, part),
        lastPulledAt,
      }),
    )
    // With 5 rows sent and 5 held nothing has changed for others; with 3 held, 2 were taken in. An
    // empty push announces nothing either.
    if (countRows(changes) > countHeld(outcome)) {
      hints.announce({ tenantId, token: readToken(request) })
    }
    return answer(reply, outcome)
  })
}

async function identifyAgain(sql: Sql, pushes: readonly Push[]) {
  const requests = pushes.map(({ request }) => request)
  const callers = await identifyCallers(sql, requests)
  // A refused caller leaves a gap instead of being filtered out: pushTogether matches callers to
  // pushes by their place.
  return callers.map((caller) => (caller instanceof Refusal ? undefined : caller))
}

/**
 * Removals are bare ids but count like rows: 2 created, 1 updated and 3 deleted make 6.
 */
function countRows(changes: SyncChanges): number {
  return Object.values(changes)
    .flatMap(({ created, updated, deleted }) => [created, updated, deleted])
    .reduce((sum, { length }) => sum + length, 0)
}

function countHeld({ heldIds }: SyncPushAnswer): number {
  return Object.values(heldIds).reduce((sum, { length }) => sum + length, 0)
}
