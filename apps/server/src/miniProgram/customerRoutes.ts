/** What the mini-program asks for in the name of a customer who has accepted an invitation. */

import {
  customerDocumentDetailQuerySchema,
  customerDocumentListQuerySchema,
  customerGoodsDocumentsQuerySchema,
  customerGoodsProductsQuerySchema,
  customerGoodsSkusQuerySchema,
  customerMeDocumentsQuerySchema,
  wechatMiniOrderCatalogQuerySchema,
  wechatMiniStatementQuerySchema,
  wechatMiniSubmitOrderBodySchema,
} from '@corvane/shared/records'
import type { FastifyInstance, FastifyRequest } from 'fastify'
import { z } from 'zod'
import { readToken } from '../accounts/identifyCaller'
import { answer, Refusal, readInput } from '../accounts/refusal'
import type { Database, Sql } from '../database/database'
import { createTurns } from '../database/sharedConnection'
import type { AddressSigner } from '../http/signedAddresses'
import { type AddressPicture, addressesFor } from '../media/describeAsset'
import { acceptInvitation, type Buyer, readBuyers } from './bindings'
import { readCatalog } from './catalog'
import { readDocument } from './documentDetail'
import { listDocuments } from './documentList'
import { readBoughtProducts, readBoughtSkus, readGoodsDocuments } from './goods'
import { readStatement } from './statement'
import { submitCustomerRequest } from './submission'

const CUSTOMERS_PATH = '/api/wechat-mp'

/** Of one business, or without a name of all that let the customer in. */
interface CustomerRequest {
  /**
   * The path and the query can both name the business; if both do, the path wins.
   */
  readonly Params: { readonly tenantId?: string }
  readonly Querystring: { readonly tenantId?: string }
}

/**
 * Never empty, so handlers can take the first buyer without a check.
 */
type Buyers = readonly [Buyer, ...Buyer[]]
type Handler<Who, Input> = (sql: Sql, who: Who, input: Input, addressOf: AddressPicture) => unknown

const acceptanceSchema = z.object({
  token: z.string().min(16).max(100),
  isFollowing: z.boolean().default(false),
})
/**
 * The number comes from the path, but is checked in one go with the query, since GET routes merge
 * the two before reading their input.
 */
const billSchema = customerDocumentDetailQuerySchema.extend({ billNo: z.string() })
const productSchema = customerGoodsSkusQuerySchema.extend({ productBusinessId: z.string() })

export function addCustomerRoutes(
  http: FastifyInstance,
  database: Database,
  signer: AddressSigner,
): void {
  // However many customers ask at once, the shop's devices wait for one of them at most.
  const takeTurn = createTurns()
  // All routes here, the invitation included, are registered through this function and so share
  // the same turns. A handler returns its result or a Refusal, and answer turns either into the
  // reply.
  const serve = (
    method: 'GET' | 'POST',
    path: string,
    handle: (request: FastifyRequest<CustomerRequest>) => unknown,
  ) =>
    http.route<CustomerRequest>({
      method,
      url: `${CUSTOMERS_PATH}/${path}`,
      config: { forAnyVersion: true },
      handler: async (request, reply) => answer(reply, await takeTurn(() => handle(request))),
    })
  // Adds what a known customer's route needs: the buyers are identified first and the input is
  // read second, so somebody without access gets a 403 whatever they send.
  const add = <Input>(
    method: 'GET' | 'POST',
    path: string,
    schema: z.ZodType<Input>,
    handle: Handler<Buyers, Input>,
  ) =>
    serve(method, path, async (request) => {
      // Params are spread last: a request for the documents of business A with tenantId=B in its
      // query stays with A.
      const named = { ...request.query, ...request.params }
      const buyers = await identifyBuyers(database, readToken(request), named.tenantId)
      if (buyers instanceof Refusal) return buyers
      // A POST takes its input from the body alone; its path has already served to find the buyer.
      const input = readInput(schema, method === 'GET' ? named : request.body)
      if (input instanceof Refusal) return input
      return handle(database, buyers, input, addressesFor(request, signer))
    })

  serve('POST', 'bindings', (request) => {
    // Nobody is known yet: the invitation itself is the proof.
    const acceptance = readInput(acceptanceSchema, request.body)
    if (acceptance instanceof Refusal) return acceptance
    // Whoever is known already sends their token along, and acceptInvitation then keeps it, so the
    // businesses that let them in before stay open to them.
    return acceptInvitation(database, { ...acceptance, ownToken: readToken(request) })
  })
  // The only route of a known customer without a business in its path. It lists the documents of
  // all their businesses, unless the query names one.
  add('GET', 'documents', customerMeDocumentsQuerySchema, listDocuments)
  add('GET', ':tenantId/documents', customerDocumentListQuerySchema, listDocuments)
  // The buyer brings tenantId and customerId, the bill its number and table. Without the
  // customerId, readDocument would treat the request like one that comes with a ticket.
  add('GET', ':tenantId/documents/:billNo', billSchema, (sql, [buyer], bill, addressOf) =>
    readDocument(sql, { ...buyer, ...bill }, addressOf),
  )
  add('GET', ':tenantId/statement', wechatMiniStatementQuerySchema, ofOne(readStatement))
  add('GET', ':tenantId/goods', customerGoodsProductsQuerySchema, ofOne(readBoughtProducts))
  add('GET', ':tenantId/goods/:productBusinessId/skus', productSchema, ofOne(readBoughtSkus))
  add(
    'GET',
    ':tenantId/goods/documents',
    customerGoodsDocumentsQuerySchema,
    ofOne(readGoodsDocuments),
  )
  add('GET', ':tenantId/catalog', wechatMiniOrderCatalogQuerySchema, ofOne(readCatalog))
  add('POST', ':tenantId/orders', wechatMiniSubmitOrderBodySchema, ofOne(submitCustomerRequest))
}

/**
 * Fits a handler for one business to add. It takes the first buyer, which is the right one only on
 * paths with :tenantId, where identifyBuyers has dropped all others. A token has one customer per
 * business, because acceptInvitation deletes its earlier binding there.
 */
function ofOne<Input>(handle: Handler<Buyer, Input>): Handler<Buyers, Input> {
  return (sql, [buyer], ...rest) => handle(sql, buyer, ...rest)
}

async function identifyBuyers(sql: Sql, token = '', tenantId?: string): Promise<Buyers | Refusal> {
  const known = await readBuyers(sql, token)
  // Without a tenantId each buyer is compared with itself, and all stay. With one, a token known
  // to businesses A and B keeps only A when A is asked for, and nothing when C is, which gives the
  // same 403 as an unknown token.
  const [buyer, ...others] = known.filter((each) => each.tenantId === (tenantId ?? each.tenantId))
  if (buyer) return [buyer, ...others]
  return new Refusal(403, 'AUTH_UNAUTHORIZED', { message: '请先接受店家的邀请' })
}
