/** Opens the entry screen of a document filled with the partner, the lines and the remark of an older one. */

import { useState } from 'react'
import {
  navigateToInventoryCheckWithHandoff,
  navigateToInventoryTransferWithHandoff,
  navigateToPurchaseReturnWithHandoff,
  navigateToPurchaseWithHandoff,
  navigateToSalesExchangeWithHandoff,
  navigateToSalesWithHandoff,
} from '../../../handoff/navigate'
import type { DocumentHandoff, OriginalDocument } from '../../../handoff/payloads'
import { mobileContainer } from '../../../services/container'
import { useErrorHandler } from '../../../services/errors/useErrorHandler'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { presentCancellableAlertChoice } from '../../../ui/alerts/presentCancellableAlertChoice'
import { type MainNavigation, useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import {
  buildCopyCustomerHandoffFields,
  buildCopySupplierHandoffFields,
  buildReturnHandoffFields,
  type CheckLineToCopy,
  type MovedLine,
  stockItemOf,
} from './copyFields'

/**
 * Both functions run the same steps and differ in two things: whether the copy counts as reopened,
 * and who deals with a failure.
 */
export interface DocumentCopy {
  /**
   * For a document that is voided: an order's copy takes its place, and goods that came back stay those of their sale.
   * Fails with what kept the document from being copied; the caller tells the user.
   */
  readonly copyAndNavigate: (original?: OriginalDocument) => Promise<void>
  /** Tells the user itself. */
  readonly copy: () => void
  /**
   * True from the start of either function until it ends, also when it fails or the user declines.
   */
  readonly isCopying: boolean
}

interface RemarkedDocument {
  readonly remark: string | null
}

const COPY = { source: 'copy', mode: 'replace' } as const

/**
 * What useCopy gives each handover to spread into its payload: the fixed source and mode, whether
 * the old document was voided for this, and the original if the caller named one.
 */
type Copy = typeof COPY & Pick<DocumentHandoff, 'isReopened' | 'original'>

/**
 * The remark of a sale travels under settlement, while the other documents carry it at the top
 * level of the payload.
 */
export function useCopyOrder(orderId: string): DocumentCopy {
  const { tenantId, shopId } = useSessionShop()
  return useCopy('CopyOrder', async (navigation, copy) => {
    const { order, items } = await mobileContainer
      .resolve('SALES_ORDER_SERVICE')
      .getPrefillData(orderId)
    const customer = buildCopyCustomerHandoffFields(order)
    // Only the copy that takes the place of a voided order names that order. A plain copy leaves
    // this undefined and stands on its own.
    const originalOrderId = copy.isReopened ? order.id : undefined
    const handoff = { ...copy, items, settlement: remarkOf(order), ...customer, originalOrderId }
    navigateToSalesWithHandoff(navigation, handoff, { tenantId, shopId })
  })
}

export function useCopySalesExchange(exchangeId: string): DocumentCopy {
  return useCopy('CopySalesExchange', async (navigation, copy) => {
    const { order, returnItems, outItems } = await mobileContainer
      .resolve('SALES_EXCHANGE_SERVICE')
      .getPrefillData(exchangeId)
    const { originalOrderId } = order
    // The sale is read only for a reopened exchange that came from one. Otherwise this is a falsy
    // value, and the spread below adds nothing.
    const sale = copy.isReopened && originalOrderId && (await readReturnedSale(originalOrderId))
    // The order of the spreads matters. The exchange's own customer comes last and replaces the
    // one of the sale; if the exchange has none, its part is {} and the sale's customer stays.
    // originalOrder, paymentMethod and lockCustomer come from the sale alone.
    const handoff = {
      ...copy,
      returnItems,
      outItems,
      ...remarkOf(order),
      ...(sale && buildReturnHandoffFields(sale)),
      ...buildCopyCustomerHandoffFields(order),
    }
    navigateToSalesExchangeWithHandoff(navigation, handoff)
  })
}

export function useCopyPurchaseOrder(orderId: string): DocumentCopy {
  return useCopy('CopyPurchaseOrder', async (navigation, copy) => {
    const { order, items } = await mobileContainer
      .resolve('PURCHASE_ORDER_SERVICE')
      .getPrefillData(orderId)
    const supplier = buildCopySupplierHandoffFields(order)
    // As with a sale, only a reopened copy refers to the order it replaces.
    const originalOrderId = copy.isReopened ? orderId : undefined
    const handoff = { ...copy, items, ...remarkOf(order), ...supplier, originalOrderId }
    navigateToPurchaseWithHandoff(navigation, handoff)
  })
}

/**
 * Passes on no originalOrderId, unlike the copy of a purchase order; isReopened still tells the
 * two kinds of copy apart.
 */
export function useCopyPurchaseReturn(returnId: string): DocumentCopy {
  return useCopy('CopyPurchaseReturn', async (navigation, copy) => {
    const { order, items } = await mobileContainer
      .resolve('PURCHASE_RETURN_SERVICE')
      .getPrefillData(returnId)
    const supplier = buildCopySupplierHandoffFields(order)
    const handoff = { ...copy, items, ...remarkOf(order), ...supplier }
    navigateToPurchaseReturnWithHandoff(navigation, handoff)
  })
}

/** The same goods, to be counted anew: the screen begins with what the books say today. */
export function useCopyInventoryCheck(
  check: RemarkedDocument | undefined,
  details: readonly CheckLineToCopy[],
): DocumentCopy {
  return useCopy('CopyInventoryCheck', async (navigation, copy) => {
    // Nothing is read here: the lines are those the caller has already loaded, so the copy holds
    // just what was in details at that render.
    const items = details.map((line) => stockItemOf(line, line.actualQuantity))
    navigateToInventoryCheckWithHandoff(navigation, { ...copy, items, ...remarkOf(check) })
  })
}

export function useCopyInventoryTransfer(
  transfer: (RemarkedDocument & { readonly targetShopId: string }) | undefined,
  details: readonly MovedLine[],
  sourceShopName: string,
): DocumentCopy {
  const { shopId } = useSessionShop()
  return useCopy('CopyInventoryTransfer', async (navigation, copy) => {
    // Goods leave the shop in which the user works.
    const isReversed = transfer?.targetShopId === shopId
    // Example: a transfer from A to B is opened in B. Its copy would take goods out of B, so the
    // user is asked first. Declining ends the copy quietly: nothing is handed over and no error is
    // raised.
    if (isReversed && !(await confirmReversal(sourceShopName))) return
    // The sign is dropped, so a line stored as -3 is copied as 3 pieces.
    const items = details.map((line) => stockItemOf(line, Math.abs(line.quantity)))
    const { targetShopId } = transfer ?? {}
    const handoff = { ...copy, items, targetShopId, ...remarkOf(transfer) }
    navigateToInventoryTransferWithHandoff(navigation, handoff)
  })
}

/**
 * Asks for the sale in the form that a return needs and keeps only its head. The goods come from
 * the exchange being copied, not from the sale.
 */
async function readReturnedSale(saleId: string) {
  const sales = mobileContainer.resolve('SALES_ORDER_SERVICE')
  return (await sales.getSalesExchangePrefillData(saleId)).order
}

/** Nothing is handed over before the whole document was read. */
function useCopy(
  context: string,
  handOver: (navigation: MainNavigation, copy: Copy) => Promise<void>,
): DocumentCopy {
  const navigation = useMainNavigation()
  const { handleErrorWithTitle } = useErrorHandler()
  const [isCopying, setCopying] = useState(false)
  const run = async (isReopened: boolean, original?: OriginalDocument) => {
    setCopying(true)
    try {
      // The await keeps isCopying true until the handover is done. Without it the finally block
      // would run as soon as the reading began. There is no catch here, so a failure reaches
      // whoever called run.
      await handOver(navigation, { ...COPY, isReopened, original })
    } finally {
      setCopying(false)
    }
  }
  const copy = () => {
    // The catch belongs to the plain copy only. copyAndNavigate leaves its promise to reject, so a
    // caller that ignores the result would lose the error.
    run(false).catch((error: unknown) => handleErrorWithTitle(error, '复制开单失败', context))
  }
  return { copyAndNavigate: (original) => run(true, original), copy, isCopying }
}

/**
 * Resolves to true only if the user chose to go on. There is a single action, so any answer other
 * than undefined means yes.
 */
async function confirmReversal(sourceShopName: string): Promise<boolean> {
  const answer = await presentCancellableAlertChoice({
    title: '调拨方向会反过来',
    message: `原单从「${sourceShopName}」调入本店，复制的单据从本店调出。`,
    actions: [{ value: 'copy', text: '继续复制' }],
  })
  return answer !== undefined
}

/**
 * Null, an empty remark and a document not yet loaded all give {}, so the payload gets no remark
 * key.
 */
function remarkOf(document: RemarkedDocument | undefined): { readonly remark?: string } {
  return document?.remark ? { remark: document.remark } : {}
}
