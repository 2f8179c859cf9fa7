/*
 * Cancels a sale and then passes its linked receipts to the cascade, which reverses the selected
 * ones and reports what became of each. The caller brings the receipts, read beforehand, and says
 * whether they may be voided.
 */
import { useReceiptActions } from '../../../screenData/actions/useMoneyActions'
import { useSalesOrderActions } from '../../../screenData/actions/useOrderActions'
import { useAppSession } from '../../../services/session/useAppSession'
import {
  type LinkedReceiptCascade,
  resolveExclusiveLinkedReceipts,
  runLinkedReceiptCascadeVoid,
} from './cascade'
import type { LinkedReceiptItem } from './linkedReceipts'

export interface SalesOrderVoid {
  readonly billNo: string
  readonly reason: string
  readonly canVoidLinkedReceipt: boolean
  readonly linkedReceipts: readonly LinkedReceiptItem[]
}

/** Voids a sale, and then the receipts that were taken for it alone. */
export function useSalesOrderVoidExecution() {
  const { tenantId, shopId, userId: operatedBy } = useAppSession()
  const { cancelOrder } = useSalesOrderActions()
  const { reverseReceipt } = useReceiptActions()
  const voidReceipt = async (
    { sourceBillNo: billNo, customerId }: LinkedReceiptItem,
    remark: string,
  ) => {
    // Thrown inside the cascade, this marks one receipt as failed; the others are still tried and
    // the sale stays voided.
    if (!customerId) throw new Error(`Nobody is known to have paid receipt ${billNo}`)
    await reverseReceipt({ tenantId, shopId, billNo, operatedBy, remark })
  }
  return async ({
    billNo,
    reason,
    canVoidLinkedReceipt,
    linkedReceipts,
  }: SalesOrderVoid): Promise<LinkedReceiptCascade> => {
    // Comes first: if it throws, no receipt has been touched.
    await cancelOrder(billNo, reason)
    // With nothing selected the cascade still gets the whole list, so it can report the receipts
    // that stay.
    const selected = canVoidLinkedReceipt ? resolveExclusiveLinkedReceipts(linkedReceipts) : []
    return runLinkedReceiptCascadeVoid(linkedReceipts, selected, (item) =>
      voidReceipt(item, reason),
    )
  }
}
