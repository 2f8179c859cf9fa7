/** A customer's request on its way through the checkout: taken, sold, and reported as finished. */

import {
  type CustomerOrderRequestDetail,
  type CustomerOrderRequestLine,
  isCustomerOrderAlreadyCompletedError,
  isCustomerOrderClaimInvalidForCheckout,
  parseCustomerOrderApiError,
  partitionOrderLinesForCheckout,
} from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import type { SnapshotPrefillItem } from '../../../cart/prefill'
import { cartActionsOf } from '../../../cart/ui/stores/cartActions'
import { createLogger } from '../../../log/logger'
import { fillScenes } from '../prefill/fillScenes'
import { loadPrefillItemsToCart, type PrefillContext } from '../prefill/load'
import { readCustomer } from '../prefill/partner'
import { catalogStateOf, readCatalogueRows } from './catalogueRows'
import { salesCheckout } from './checkout'
import { claimCustomerRequest, releaseCustomerRequest } from './customerRequestApi'
import { noteSoldRequest, wasRequestSold } from './requestReports'

export const OFFLINE_CUSTOMER_ORDER_LIST_MESSAGE = '需联网查看客户下单'

export type TakenRequest =
  | { readonly ok: true; readonly reminderMessage?: string | undefined }
  | { readonly ok: false; readonly message: string | undefined }

const log = createLogger('CustomerRequest')

/**
 * Puts the request in place of the current sale, if `mayReplace` says so: it is asked once the server has answered,
 * since goods may come in meanwhile. One that isn't taken after all, or can't be sold, stays with the others.
 */
export async function takeCustomerRequest(
  requestId: string,
  context: PrefillContext,
  mayReplace: () => Promise<boolean>,
): Promise<TakenRequest> {
  const request = await claimCustomerRequest(requestId)
  const found = partitionOrderLinesForCheckout(await readEntries(request.items, context))
  if (!found.ok || !(await mayReplace())) {
    const isInCart = salesCheckout.read().customerOrderRequestId === requestId
    if (!isInCart) await releaseCustomerRequest(requestId)
    return { ok: false, message: found.ok ? undefined : found.message }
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
      if (isTakenOver(error)) return false
      log.warn('A claim could not be renewed', { requestId, error })
    }
  }
  await noteSoldRequest(tenantId, requestId, billNo)
  return true
}

/** A request that the user has turned away from is there for the others again, unless it was sold. */
export async function leaveCustomerRequest(
  database: Database,
  tenantId: string,
  requestId: string,
): Promise<void> {
  if (await wasRequestSold(database, tenantId, requestId)) return
  await releaseCustomerRequest(requestId).catch((error: unknown) => {
    if (!isTakenOver(error))
      log.warn('A claim could not be released, it lapses', { requestId, error })
  })
}

const CLAIM_MARGIN = 30_000

/** Otherwise the server could not be asked, and the request is still for this device. */
function isTakenOver(error: unknown): boolean {
  const refusal = parseCustomerOrderApiError(error)
  return (
    isCustomerOrderClaimInvalidForCheckout(refusal) || isCustomerOrderAlreadyCompletedError(refusal)
  )
}

function checkoutOf({ requestId, remark = '', claimExpiresAt }: CustomerOrderRequestDetail) {
  return {
    remark,
    discount: 0,
    paidAmount: '',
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
