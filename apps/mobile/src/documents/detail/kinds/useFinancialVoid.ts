/*
 * Decides whether a receipt, payment or expense may be voided on its own, and does it through the
 * matching reverse action. The check and the action are returned side by side; the action doesn't
 * repeat the check, so callers must heed `canVoid`.
 */
import { resolveReferenceTypeForAction } from '@corvane/shared/ledger'
import { isReversedAlone } from '../../../bookkeeping/services/reverseMoney'
import {
  useExpenseActions,
  usePaymentActions,
  useReceiptActions,
} from '../../../screenData/actions/useMoneyActions'
import { usePermissionCheck } from '../../../services/rights/rights'
import { hasSyncWritePermission } from '../../../services/rights/writeOptions'
import { useAppSession } from '../../../services/session/useAppSession'
import type { FinancialType } from './financialAmount'
import type { FinancialDocument } from './financialDocument'

/** Money that came with a document is voided with it, never alone. */
export function useFinancialVoid(type: FinancialType, document: FinancialDocument | undefined) {
  const { tenantId, shopId, userId: operatedBy } = useAppSession()
  const { permissions } = usePermissionCheck()
  const { reverseReceipt } = useReceiptActions()
  const { reversePayment } = usePaymentActions()
  const { reverseExpense } = useExpenseActions()
  const reverse = { receipt: reverseReceipt, payment: reversePayment, expense: reverseExpense }
  // Without a document the shop comparison already fails, which lets the next lines read its
  // fields directly.
  const isInForceHere = document?.shopId === shopId && !document.cancelledAt
  return {
    canVoid: isInForceHere && mayReverse(permissions, type, document.referenceType),
    voidDocument: async (remark: string): Promise<void> => {
      const billNo = document?.billNo ?? ''
      await reverse[type]({ tenantId, shopId, billNo, operatedBy, remark })
    },
  }
}

function mayReverse(
  permissions: readonly string[],
  type: FinancialType,
  referenceType: string | null,
): boolean {
  if (type === 'expense') return hasSyncWritePermission(permissions, { table: 'expenses' })
  // A receipt or payment without a reference type is refused as well, whatever rights the user
  // has.
  if (!referenceType || !isReversedAlone(referenceType)) return false
  // The right is checked for the reference type that belongs to the cancellation, not for the one
  // on the original record.
  const record = { referenceType: resolveReferenceTypeForAction(referenceType, 'cancel') }
  const table = type === 'receipt' ? 'receipts' : 'payments'
  return hasSyncWritePermission(permissions, { table, record })
}
