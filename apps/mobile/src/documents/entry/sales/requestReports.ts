/** The requests of customers that were sold, until the server has been told of each. */

import {
  CUSTOMER_ORDER_ERROR_CODES,
  parseCustomerOrderApiError,
  parseCustomerOrderCompleteResult,
  parseStoredJson,
} from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { z } from 'zod'
import { findLatestHeaderByBillNo } from '../../../database/queries/versionedRows'
import { createCallOrder } from '../../../platform/callOrder'
import { keyValue } from '../../../platform/keyValue'
import { salesCheckout } from './checkout'
import { completeCustomerRequest, type RequestSale } from './customerRequestApi'

export const CUSTOMER_ORDER_COMPLETE_SYNC_FAILED_MESSAGE =
  '客户下单完成状态同步失败，请稍后在取单列表左滑忽略'

/** The bill number of the sale, by request. */
const reportsSchema = z.record(z.string(), z.string()).catch({})
type Reports = z.infer<typeof reportsSchema>

/** To be awaited before the sale is written, which will have this number. */
export function noteSoldRequest(
  tenantId: string,
  requestId: string,
  billNo: string,
): Promise<void> {
  return changeReports(tenantId, (reports) => ({ ...reports, [requestId]: billNo }))
}

/** Whether its sale was written, of which the server may not know yet. */
export async function wasRequestSold(
  database: Database,
  tenantId: string,
  requestId: string,
): Promise<boolean> {
  const { [requestId]: billNo } = await readReports(tenantId)
  return billNo !== undefined && (await findSale(database, tenantId, billNo)) !== undefined
}

/** The numbers of the sales that the server did not take note of. */
export interface RefusedReports {
  /** Another device had finished the request before: the customer may have got the goods twice. */
  readonly finishedElsewhere: readonly string[]
  readonly failed: readonly string[]
}

/** What the server can't be told now waits. */
export async function reportFinishedRequests(
  database: Database,
  tenantId: string,
): Promise<RefusedReports> {
  const refused = { finishedElsewhere: [] as string[], failed: [] as string[] }
  for (const [requestId, billNo] of Object.entries(await readReports(tenantId))) {
    // Its order is being written now.
    if (requestId === salesCheckout.read().customerOrderRequestId) continue
    const sale = await findSale(database, tenantId, billNo)
    if (!sale) continue
    const outcome = await reportFinished(requestId, { billNo, shopId: sale.shopId })
    if (outcome === 'retry') continue
    if (outcome === 'finishedElsewhere' || outcome === 'failed') refused[outcome].push(billNo)
    await changeReports(tenantId, ({ [requestId]: _told, ...others }) => others)
  }
  return refused
}

/**
 * The application may have ended, or the order been refused, before it was written. Or its clerk has signed out before it
 * was sent, and it comes back with whoever sends it.
 */
function findSale(database: Database, tenantId: string, billNo: string) {
  return findLatestHeaderByBillNo(database, 'sales_orders', { tenantId, billNo })
}

async function reportFinished(requestId: string, sale: RequestSale) {
  const answer = await completeCustomerRequest(requestId, sale).then(
    () => ({ status: 200, code: undefined }),
    parseCustomerOrderApiError,
  )
  // Told twice of the same sale, the server agrees.
  if (answer.code === CUSTOMER_ORDER_ERROR_CODES.ALREADY_COMPLETED) return 'finishedElsewhere'
  return parseCustomerOrderCompleteResult(answer).outcome
}

const reportsKey = (tenantId: string) => `customer-orders:to-finish:${tenantId}`

async function readReports(tenantId: string): Promise<Reports> {
  return reportsSchema.parse(parseStoredJson(await keyValue.get(reportsKey(tenantId))))
}

const inCallOrder = createCallOrder()

/** One after another: a sale may be noted while another one is reported. */
function changeReports(tenantId: string, change: (reports: Reports) => Reports): Promise<void> {
  return inCallOrder(async () => {
    const reports = change(await readReports(tenantId))
    await keyValue.set(reportsKey(tenantId), JSON.stringify(reports))
  })
}
