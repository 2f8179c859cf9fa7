/** A customer's request on its way through the checkout: taken, sold, and reported as finished. */

import {
  type CustomerOrderRequestDetail,
  type CustomerOrderRequestLine,
  isCustomerOrderClaimInvalidForCheckout,
  parseCustomerOrderApiError,
  parseCustomerOrderCompleteResult,
  parseStoredJson,
  partitionOrderLinesForCheckout,
} from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { z } from 'zod'
import type { SnapshotPrefillItem } from '../../../cart/prefill'
import { cartActionsOf } from '../../../cart/ui/stores/cartActions'
import { findLatestHeaderByBillNo } from '../../../database/queries/versionedRows'
import { createLogger } from '../../../log/logger'
import { keyValue } from '../../../platform/keyValue'
import { fillScenes } from '../prefill/fillScenes'
import { loadPrefillItemsToCart, type PrefillContext } from '../prefill/load'
import { readCustomer } from '../prefill/partner'
import { catalogStateOf, readCatalogueRows } from './catalogueRows'
import { salesCheckout } from './checkout'
import {
  claimCustomerRequest,
  completeCustomerRequest,
  releaseCustomerRequest,
} from './customerRequestApi'

export const OFFLINE_CUSTOMER_ORDER_LIST_MESSAGE = '需联网查看客户下单'
export const CUSTOMER_ORDER_COMPLETE_SYNC_FAILED_MESSAGE =
  '客户下单完成状态同步失败，请稍后在取单列表左滑忽略'

export type TakenRequest =
  | { readonly ok: true; readonly reminderMessage?: string | undefined }
  | { readonly ok: false; readonly message: string }

const log = createLogger('CustomerRequest')

/** Puts the request in place of the current sale. One that can't be sold stays with the others. */
export async function takeCustomerRequest(
  requestId: string,
  context: PrefillContext,
): Promise<TakenRequest> {
  const request = await claimCustomerRequest(requestId)
  const found = partitionOrderLinesForCheckout(await readEntries(request.items, context))
  if (!found.ok) {
    await releaseCustomerRequest(requestId)
    return { ok: false, message: found.message }
  }
  await fillScenes(['sales'], 'replace', async () => {
    const items = found.keep.map(toPrefillItem)
    const loaded = await loadPrefillItemsToCart(items, cartActionsOf('sales'), context, {
      collapseMultiSkuByProduct: true,
    })
    const { customerId: id, customerName: name } = request
    salesCheckout.change({
      ...checkoutOf(request),
      // A customer who has just joined may not be on this device yet.
      selectedCustomer: (await readCustomer(context.database, id)) ?? { id, name, phone: '' },
    })
    return loaded
  })
  return { ok: true, reminderMessage: found.reminderMessage }
}

/**
 * To be awaited before the sale is written, which will have this number. False when another device may have sold the
 * goods by now.
 */
export async function secureCustomerRequest(
  tenantId: string,
  requestId: string,
  billNo: string,
): Promise<boolean> {
  if (salesCheckout.read().requestClaimedUntil <= Date.now() + CLAIM_MARGIN) {
    try {
      await claimCustomerRequest(requestId)
    } catch (error) {
      log.warn('A claim could not be renewed', { requestId, error })
      return false
    }
  }
  await changeReports(tenantId, (reports) => ({ ...reports, [requestId]: billNo }))
  return true
}

/** A request that the user has turned away from is there for the others again, unless it was sold. */
export async function leaveCustomerRequest(tenantId: string, requestId: string): Promise<void> {
  if (Object.hasOwn(await readReports(tenantId), requestId)) return
  await releaseCustomerRequest(requestId).catch((error: unknown) => {
    const isGone = isCustomerOrderClaimInvalidForCheckout(parseCustomerOrderApiError(error))
    if (!isGone) log.warn('A claim could not be released, it lapses', { requestId, error })
  })
}

/** Tells the server of sold requests. What it can't be told now waits; false when it refuses one. */
export async function reportFinishedRequests(
  database: Database,
  tenantId: string,
): Promise<boolean> {
  let isAccepted = true
  for (const [requestId, billNo] of Object.entries(await readReports(tenantId))) {
    // The application may have ended, or the order been refused, before it was written.
    const order = await findLatestHeaderByBillNo(database, 'sales_orders', { tenantId, billNo })
    const outcome = order ? await reportFinished(requestId, billNo) : 'unsold'
    if (outcome === 'retry') continue
    if (outcome === 'failed') isAccepted = false
    await changeReports(tenantId, ({ [requestId]: _told, ...others }) => others)
  }
  return isAccepted
}

const CLAIM_MARGIN = 30_000

async function reportFinished(requestId: string, billNo: string) {
  const answer = await completeCustomerRequest(requestId, billNo).then(
    () => ({ status: 200 }),
    parseCustomerOrderApiError,
  )
  return parseCustomerOrderCompleteResult(answer).outcome
}

/** The bill number of the sale, by request. */
const reportsSchema = z.record(z.string(), z.string()).catch({})
type Reports = z.infer<typeof reportsSchema>

const reportsKey = (tenantId: string) => `customer-orders:to-finish:${tenantId}`

async function readReports(tenantId: string): Promise<Reports> {
  return reportsSchema.parse(parseStoredJson(await keyValue.get(reportsKey(tenantId))))
}

async function changeReports(
  tenantId: string,
  change: (reports: Reports) => Reports,
): Promise<void> {
  const reports = change(await readReports(tenantId))
  await keyValue.set(reportsKey(tenantId), JSON.stringify(reports))
}

function checkoutOf({ requestId, remark = '', claimExpiresAt }: CustomerOrderRequestDetail) {
  return {
    remark,
    discount: '0',
    paidAmount: '',
    paymentMethod: 'wechat' as const,
    customerOrderRequestId: requestId,
    requestClaimedUntil: claimExpiresAt ? Date.parse(claimExpiresAt) : 0,
  }
}

function toPrefillItem(line: CustomerOrderRequestLine): SnapshotPrefillItem {
  const { productBusinessId, productCode, skuBusinessId, colorName, sizeName } = line
  const { quantity, unitPrice, isPackPrice } = line
  return {
    productBusinessId,
    productCode,
    skuBusinessId,
    colorName,
    sizeName,
    quantity,
    unitPrice,
    ...(isPackPrice !== undefined && { isPackPrice }),
  }
}

async function readEntries(
  lines: readonly CustomerOrderRequestLine[],
  { database, tenantId }: PrefillContext,
) {
  const rowsOf = await readCatalogueRows(database, tenantId, lines)
  return lines.map((line) => {
    const { product, sku } = rowsOf(line)
    // A product that this device has never seen is not one that was deleted.
    const catalog = product && sku && catalogStateOf(product, sku.isDeleted)
    return { line, catalog, label: line.productCode }
  })
}
