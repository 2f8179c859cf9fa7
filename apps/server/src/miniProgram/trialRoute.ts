/** Plays the customer while developing on this machine: there is no mini-program to order from. */

import { generateId } from '@corvane/shared/catalog'
import { DEFAULT_CUSTOMER } from '@corvane/shared/records'
import type { FastifyInstance } from 'fastify'
import { z } from 'zod'
import { answer, Refusal, readInput } from '../accounts/refusal'
import { isFromThisMachine } from '../accounts/smsOutbox'
import type { Database, Sql } from '../database/database'
import { OFFERED } from './catalog'
import { submitCustomerRequest } from './submission'

export const TRIAL_ORDER_PATH = '/trial-customer-order'

const trialSchema = z.object({
  /** Of somebody who works in the shop. */
  phone: z.string(),
})

/**
 * The check of where the request comes from stands before the body is read, so any other machine
 * gets the ordinary answer for an unknown path, whatever it sends.
 */
export function addTrialOrderRoute(http: FastifyInstance, database: Database): void {
  http.post(TRIAL_ORDER_PATH, async (request, reply) => {
    if (!isFromThisMachine(request)) return reply.callNotFound()
    const trial = readInput(trialSchema, request.body)
    return answer(reply, trial instanceof Refusal ? trial : await order(database, trial.phone))
  })
}

/**
 * Picks shop, customer and goods from what the database already holds. The window count puts the
 * product with the most offered SKUs first, and its id as second key keeps the SKUs of one product
 * together, so that the limit of 2 doesn't mix two equally large products.
 */
async function order(sql: Sql, phone: string) {
  const [shop] = await sql.query<{ readonly tenant_id: string; readonly shop_id: string }>(
    `select membership.tenant_id, membership.shop_id
     from account join user_shops membership on membership.user_id = account.user_id
     where account.phone = $1 and not membership.is_deleted
     order by membership.is_default desc limit 1`,
    [phone],
  )
  if (!shop) return new Refusal(404, 'NOT_FOUND', { message: '没有这个手机号的店铺' })
  // False sorts before true, so the customer with the default phone comes last and is taken only
  // when there is no other. A customer without a phone counts as an ordinary one; among equals the
  // newest wins.
  const [customer] = await sql.query<{ readonly id: string }>(
    `select id from customers where tenant_id = $1 and not is_deleted
     order by coalesce(phone = $2, false), created_at desc limit 1`,
    [shop.tenant_id, DEFAULT_CUSTOMER.PHONE],
  )
  // Two colours or sizes of one style, where there are any: the harder case.
  const skus = await sql.query<{ readonly id: string }>(
    `select sku.business_id as id from ${OFFERED}
     order by count(*) over (partition by product.business_id) desc, product.business_id
     limit 2`,
    [shop.tenant_id],
  )
  if (!customer || skus.length === 0) {
    return new Refusal(409, 'NOT_FOUND', { message: '店里还没有客户或在售商品' })
  }
  const buyer = { tenantId: shop.tenant_id, shopId: shop.shop_id, customerId: customer.id }
  // The first SKU is ordered once and the second twice, so the two lines can be told apart by
  // quantity.
  return submitCustomerRequest(sql, buyer, {
    clientRequestId: generateId(),
    items: skus.map(({ id }, index) => ({ skuBusinessId: id, quantity: index + 1 })),
    remark: '明天上午来取',
  })
}
