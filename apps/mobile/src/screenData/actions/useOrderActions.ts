/** Writes and voids the orders of the signed-in user. */

import { useMemo } from 'react'
import type { CancelDocumentInput } from '../../bookkeeping/services/cancelDocument'
import type { PurchaseOrderInput } from '../../bookkeeping/services/purchaseOrder'
import type { SalesOrderInput } from '../../bookkeeping/services/salesOrder'
import type { DocumentInput, WrittenDocument } from '../../bookkeeping/services/writeDocument'
import { mobileContainer } from '../../services/container'
import { useClerk } from '../../services/rights/useClerk'
import { generateOrderBillNo } from '../../services/sync/orders/billNumber'
import type { OrderTable } from '../../services/sync/orders/keys'
import { writeReported } from './writeReported'

/** What the order gets here: its number, and who writes it. */
type Signature = Pick<DocumentInput, 'billNo' | 'operatedBy' | 'permissions'>

/**
 * All that tells the two kinds of order apart, so that useBaseOrderActions is written only once.
 * Input is the order without the fields of Signature, which are added just before the service is
 * called.
 */
interface OrderKind<Input> {
  /**
   * Goes into the failure text for the log: 销售订单 gives 创建销售订单失败.
   */
  readonly entityName: string
  /**
   * Picks the bill number series when the caller brings no number.
   */
  readonly table: OrderTable
  readonly offlineCreateOp: string
  readonly offlineCancelOp: string
  readonly create: (input: Input & Signature) => Promise<WrittenDocument>
  readonly cancel: (input: CancelDocumentInput) => Promise<void>
}

/**
 * Built once for the module, since useBaseOrderActions has it among its memo dependencies: an
 * object made while rendering would renew the actions each time.
 */
const SALES_ORDER: OrderKind<Omit<SalesOrderInput, keyof Signature>> = {
  entityName: '销售订单',
  table: 'sales_orders',
  offlineCreateOp: 'sales.order.create',
  offlineCancelOp: 'sales.order.cancel',
  create: (input) => mobileContainer.resolve('SALES_ORDER_SERVICE').create(input),
  cancel: (input) => mobileContainer.resolve('SALES_ORDER_SERVICE').cancel(input),
}

const PURCHASE_ORDER: OrderKind<Omit<PurchaseOrderInput, keyof Signature>> = {
  entityName: '进货单',
  table: 'purchase_orders',
  offlineCreateOp: 'purchase.order.create',
  offlineCancelOp: 'purchase.order.cancel',
  create: (input) => mobileContainer.resolve('PURCHASE_ORDER_SERVICE').create(input),
  cancel: (input) => mobileContainer.resolve('PURCHASE_ORDER_SERVICE').cancel(input),
}

/**
 * The returned object is new on each render, but the two functions in it last as long as the clerk
 * does. Effects should depend on the functions.
 */
export function useSalesOrderActions() {
  const { create: createSaleOrder, cancel: cancelOrder } = useBaseOrderActions(SALES_ORDER)
  return { createSaleOrder, cancelOrder }
}

export function usePurchaseOrderActions() {
  const { create: createPurchaseOrder, cancel: cancelOrder } = useBaseOrderActions(PURCHASE_ORDER)
  return { createPurchaseOrder, cancelOrder }
}

function useBaseOrderActions<Input>(kind: OrderKind<Input>) {
  const clerk = useClerk()
  return useMemo(() => {
    const { entityName, table, offlineCreateOp, offlineCancelOp } = kind
    // Cancelling takes tenant and shop from the clerk; creating takes only the writer and the
    // permissions from here.
    const { tenantId, shopId, userId: operatedBy, permissions } = clerk
    // The default for billNo is worked out on each call without one, so a second attempt after a
    // failure asks for another number. A caller that passes its number keeps it across attempts.
    return {
      /** A screen that must know the number before the order is written brings it along. */
      create: (input: Input, billNo = generateOrderBillNo(table)) =>
        writeReported(offlineCreateOp, `创建${entityName}失败`, () =>
          kind.create({ ...input, billNo, operatedBy, permissions }),
        ),
      cancel: (billNo: string, reason: string) =>
        writeReported(offlineCancelOp, `作废${entityName}失败`, () =>
          kind.cancel({ tenantId, shopId, billNo, reason, operatedBy, permissions }),
        ),
    }
  }, [kind, clerk])
}
