/** Customers' order requests on their way to a sale: at most one device has each in its checkout. */

import {
  buildCustomerOrderRequestSummary,
  CUSTOMER_ORDER_CLAIM_LEASE_MS,
  CUSTOMER_ORDER_ERROR_CODES,
  type CustomerOrderRequestDetail,
  type CustomerOrderRequestLine,
  type CustomerOrderRequestListItem,
  type customerOrderRequestCompleteDataSchema,
} from '@corvane/shared/records'
import type { z } from 'zod'
import type { Caller } from '../accounts/caller'
import { Refusal } from '../accounts/refusal'
import type { Sql } from '../database/database'

/**
 * A row as `readRequests` selects it, not as the table holds it: the claim columns pass through a
 * check of the time first.
 */
interface StoredRequest {
  readonly id: string
  readonly customer_id: string
  readonly customer_name: string | null
  readonly status: 'submitted' | 'finish'
  readonly submitted_at: Date
  readonly remark: string | null
  /**
   * Priced when the customer ordered and kept with the request, so later prices do not alter them.
   */
  readonly items: readonly CustomerOrderRequestLine[]
  readonly sales_order_bill_no: string | null
  /** The three of the claim are missing once it has lapsed. */
  readonly claimed_by: string | null
  readonly claimed_by_name: string | null
  readonly claim_expires_at: Date | null
}

/**
 * Newest first and at most 200. Claimed requests stay in the list with the name of whoever has
 * them; finished ones drop out.
 */
export async function listRequests(
  sql: Sql,
  caller: Caller,
): Promise<readonly CustomerOrderRequestListItem[]> {
  const stored = await readRequests(sql, caller, "request.status = 'submitted'")
  return stored.map((request) => ({ ...headOf(request), ...summaryOf(request) }))
}

/**
 * Finds finished requests as well, unlike the list.
 */
export async function readRequest(
  sql: Sql,
  caller: Caller,
  requestId: string,
): Promise<CustomerOrderRequestDetail | Refusal> {
  const request = await findRequest(sql, caller, requestId)
  if (request instanceof Refusal) return request
  return { ...headOf(request), items: [...request.items], summary: summaryOf(request) }
}

/** Again from the same device, the claim only lasts longer. */
export async function claimRequest(
  sql: Sql,
  caller: Caller,
  requestId: string,
  deviceId: string,
): Promise<CustomerOrderRequestDetail | Refusal> {
  // Check and claim are one statement, so of two devices that come at once only one gets a row
  // back. It matches when there is no claim, when the claim has lapsed, or when person and device
  // are both the same. If a clerk holds it on a phone, the same clerk's tablet fits none of the
  // three.
  const claimed = await sql.query(
    `update customer_order_request
     set claimed_by = $4, claimed_device = $5,
       claim_expires_at = now() + interval '1 millisecond' * ${CUSTOMER_ORDER_CLAIM_LEASE_MS}
     where tenant_id = $1 and shop_id = $2 and id = $3 and status = 'submitted'
       and (claim_expires_at is null or claim_expires_at <= now()
         or (claimed_by = $4 and claimed_device = $5))
     returning id`,
    [caller.tenantId, caller.shopId, requestId, caller.userId, deviceId],
  )
  // Read in either case: after a success for the answer, after a failure to tell a request that
  // does not exist from one that is finished or claimed.
  const request = await readRequest(sql, caller, requestId)
  return claimed.length > 0 || request instanceof Refusal ? request : refuseTaken(request)
}

export async function releaseRequest(
  sql: Sql,
  { tenantId, shopId, userId }: Caller,
  requestId: string,
  deviceId: string,
): Promise<object> {
  // Clearing the expiry is enough, because a claim counts only while its expiry lies ahead;
  // `claimed_by` stays behind unseen. If someone else holds the request or it does not exist, no
  // row changes and the answer is the same empty object.
  await sql.query(
    `update customer_order_request set claim_expires_at = null
     where tenant_id = $1 and shop_id = $2 and id = $3
       and claimed_by = $4 and claimed_device = $5`,
    [tenantId, shopId, requestId, userId, deviceId],
  )
  return {}
}

/** With the sale that it became, or set aside without one. Told twice of the same sale, it agrees. */
export async function completeRequest(
  sql: Sql,
  caller: Caller,
  requestId: string,
  billNo: string | undefined,
): Promise<z.infer<typeof customerOrderRequestCompleteDataSchema> | Refusal> {
  // A request that nobody claimed can be finished too. No device is asked for here, so the holder
  // may finish from another device than the one that claimed; anyone else has to wait until the
  // claim is released or lapses.
  const finished = await sql.query(
    `update customer_order_request set status = 'finish', sales_order_bill_no = $5
     where tenant_id = $1 and shop_id = $2 and id = $3 and status = 'submitted'
       and (claim_expires_at is null or claim_expires_at <= now() or claimed_by = $4)
     returning id`,
    [caller.tenantId, caller.shopId, requestId, caller.userId, billNo ?? null],
  )
  if (finished.length > 0) return { requestId, status: 'finish' }
  const request = await findRequest(sql, caller, requestId)
  if (request instanceof Refusal) return request
  // After a completion with SO-9, SO-9 again agrees and any other number is refused. Without a
  // number two calls cannot be known to mean the same, so the second is refused as already
  // completed.
  const isSameSale = billNo !== undefined && request.sales_order_bill_no === billNo
  return isSameSale ? { requestId, status: 'finish' } : refuseTaken(headOf(request))
}

/**
 * The status is looked at first, since completing leaves the claim in place and a finished request
 * may still carry a name. The general word for a colleague stands in when the name is missing, or
 * when the claim ended between the failed update and the read.
 */
function refuseTaken({
  status,
  claimedByName = '同事',
}: {
  readonly status: StoredRequest['status']
  readonly claimedByName?: string | undefined
}): Refusal {
  return status === 'finish'
    ? new Refusal(409, 'INVALID_STATUS_TRANSITION', {
        code: CUSTOMER_ORDER_ERROR_CODES.ALREADY_COMPLETED,
        message: '客户下单已处理',
      })
    : new Refusal(409, 'CONCURRENT_MODIFICATION', {
        code: CUSTOMER_ORDER_ERROR_CODES.ALREADY_CLAIMED,
        message: `${claimedByName}正在为这位客户开单`,
      })
}

/**
 * A request of another shop or tenant looks just like one that does not exist.
 */
async function findRequest(
  sql: Sql,
  caller: Caller,
  requestId: string,
): Promise<StoredRequest | Refusal> {
  const [request] = await readRequests(sql, caller, 'request.id = $3', requestId)
  return request ?? new Refusal(404, 'NOT_FOUND', { message: '客户下单不存在' })
}

/**
 * `condition` becomes part of the SQL text, so it must be a constant of this code; what callers
 * send belongs in `values`, which are numbered from $3 on.
 */
function readRequests(
  sql: Sql,
  { tenantId, shopId }: Caller,
  condition: string,
  ...values: readonly string[]
): Promise<readonly StoredRequest[]> {
  // Whether a claim has lapsed is judged by the database's clock, the same one that the updates
  // use. The left joins keep a request in the result when its customer or clerk has no row.
  return sql.query(
    `select request.id, request.customer_id, customer.name as customer_name, request.status,
       request.submitted_at, request.remark, request.items, request.sales_order_bill_no,
       case when claim_expires_at > now() then claimed_by end as claimed_by,
       case when claim_expires_at > now() then clerk.name end as claimed_by_name,
       case when claim_expires_at > now() then claim_expires_at end as claim_expires_at
     from customer_order_request request
     left join customers customer
       on customer.id = request.customer_id and customer.tenant_id = request.tenant_id
     left join users clerk on clerk.id = request.claimed_by
     where request.tenant_id = $1 and request.shop_id = $2 and ${condition}
     order by request.submitted_at desc
     limit 200`,
    [tenantId, shopId, ...values],
  )
}

/**
 * Absent values are left out of the answer and not sent as null. A claim that has lapsed therefore
 * leaves no trace, and a customer with no name or an empty one gets the general word for a
 * customer.
 */
function headOf(request: StoredRequest) {
  const { claimed_by, claimed_by_name, claim_expires_at, remark } = request
  return {
    requestId: request.id,
    customerId: request.customer_id,
    customerName: request.customer_name || '客户',
    submittedAt: request.submitted_at.toISOString(),
    status: request.status,
    ...(remark && { remark }),
    ...(claimed_by && { claimedBy: claimed_by }),
    ...(claimed_by_name && { claimedByName: claimed_by_name }),
    ...(claim_expires_at && { claimExpiresAt: claim_expires_at.toISOString() }),
  }
}

/**
 * Worked out from the lines at each reading, so the totals cannot drift from them.
 */
function summaryOf({ items }: StoredRequest) {
  return buildCustomerOrderRequestSummary(items)
}
