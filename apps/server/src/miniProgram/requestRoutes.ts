/** What customers have asked the shop for, for those who sell. */

import {
  customerOrderRequestCompleteBodySchema,
  customerOrderRequestDeviceBodySchema,
  customerOrderRequestIdParamSchema,
  customerOrderRequestListQuerySchema,
  ENDPOINTS,
} from '@corvane/shared/records'
import type { FastifyInstance } from 'fastify'
import type { z } from 'zod'
import type { Caller } from '../accounts/caller'
import { Refusal, readInput } from '../accounts/refusal'
import { withPermission } from '../accounts/withCaller'
import type { Database } from '../database/database'
import {
  claimRequest,
  completeRequest,
  listRequests,
  readRequest,
  releaseRequest,
} from './requests'

const { root: ROOT } = ENDPOINTS.customerOrders
/**
 * One right covers reading and all three steps: whoever may make a sale may take up a request for
 * one.
 */
const RIGHT = 'sales.create'

/**
 * Each handler checks its input first and returns a `Refusal` as its result instead of throwing,
 * so nothing reaches the database with input that the schema turned down.
 */
export function addCustomerOrderRoutes(http: FastifyInstance, database: Database): void {
  http.get(
    ROOT,
    withPermission(database, RIGHT, async (caller, { query }) => {
      const wanted = readInput(customerOrderRequestListQuerySchema, query)
      // The query is checked only to turn down what cannot be listed, such as `status=finish`. One
      // that passes does not narrow the list.
      return wanted instanceof Refusal ? wanted : { list: await listRequests(database, caller) }
    }),
  )
  http.get(
    `${ROOT}/:requestId`,
    withPermission(database, RIGHT, (caller, { params }) => {
      const named = readInput(customerOrderRequestIdParamSchema, params)
      return named instanceof Refusal ? named : readRequest(database, caller, named.requestId)
    }),
  )
  // Registers a POST below one request. The id is checked before the body, and `take` gets both
  // already parsed, with the body's type following from the schema.
  const addStep = <Body>(
    step: string,
    schema: z.ZodType<Body>,
    take: (caller: Caller, requestId: string, body: Body) => unknown,
  ) =>
    http.post(
      `${ROOT}/:requestId/${step}`,
      withPermission(database, RIGHT, (caller, request) => {
        const named = readInput(customerOrderRequestIdParamSchema, request.params)
        if (named instanceof Refusal) return named
        // A request sent without a body counts as `{}`, so the schema decides whether that is
        // enough.
        const body = readInput(schema, request.body ?? {})
        return body instanceof Refusal ? body : take(caller, named.requestId, body)
      }),
    )
  addStep('claim', customerOrderRequestDeviceBodySchema, (caller, requestId, { deviceId }) =>
    claimRequest(database, caller, requestId, deviceId),
  )
  addStep('release', customerOrderRequestDeviceBodySchema, (caller, requestId, { deviceId }) =>
    releaseRequest(database, caller, requestId, deviceId),
  )
  // The bill number may be missing; the request is then finished without a sale.
  addStep('complete', customerOrderRequestCompleteBodySchema, (caller, requestId, body) =>
    completeRequest(database, caller, requestId, body.salesOrderBillNo),
  )
}
