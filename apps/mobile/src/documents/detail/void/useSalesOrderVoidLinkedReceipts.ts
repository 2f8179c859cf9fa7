import { useDatabase } from '../../../database/DatabaseProvider'
import { useLiveRead } from '../../../screenData/useLiveRead'
import {
  isOfflineSalesOnlyPolicyActive,
  isOfflineWriteAllowed,
} from '../../../services/offline/offlinePolicy'
import { usePermissionCheck } from '../../../services/rights/rights'
import { hasSyncWritePermission } from '../../../services/rights/writeOptions'
import { useSessionShop } from '../../../services/session/useSessionShop'
import type { SaleInShop } from '../kinds/settlingReceipts'
import { type LinkedReceiptContext, loadSalesOrderVoidLinkedReceiptContext } from './linkedReceipts'
import { NO_RECEIPT_VOID_PERMISSION, RECEIPTS_BLOCKED_OFFLINE } from './texts'

export interface SalesOrderVoidLinkedReceipts {
  /** Then nobody knows which receipts there are, and the sale must not be voided without them. */
  readonly failed: boolean
  readonly readAgain: () => void
  /** Undefined until it was read. */
  readonly context: LinkedReceiptContext | undefined
  /** Why the receipts stay, if they do. */
  readonly voidLinkedReceiptDisabledReason: string | undefined
}

const VOID_RECEIPT = {
  table: 'receipts',
  operation: 'create',
  record: { referenceType: 'manual_receipt_cancellation' },
} as const

/** What the dialog that voids a sale has to know. Somebody else may take money for it while it is open. */
export function useSalesOrderVoidLinkedReceipts({
  visible,
  billNo,
}: {
  readonly visible: boolean
  readonly billNo: string | undefined
}): SalesOrderVoidLinkedReceipts {
  const database = useDatabase()
  const { tenantId, shopId } = useSessionShop()
  const { permissions } = usePermissionCheck()
  const {
    data: known,
    failed,
    retry,
  } = useLiveRead(
    async () => (visible && billNo ? read({ database, tenantId, shopId, billNo }) : undefined),
    ['receipts', 'settlement_allocations'],
    [visible, tenantId, shopId, billNo],
  )
  const offlineReason = known?.isBlockedOffline ? RECEIPTS_BLOCKED_OFFLINE : undefined
  return {
    failed,
    readAgain: retry,
    context: known?.context,
    voidLinkedReceiptDisabledReason: hasSyncWritePermission(permissions, VOID_RECEIPT)
      ? offlineReason
      : NO_RECEIPT_VOID_PERMISSION,
  }
}

async function read(sale: SaleInShop) {
  const [context, isOffline] = await Promise.all([
    loadSalesOrderVoidLinkedReceiptContext(sale),
    isOfflineSalesOnlyPolicyActive(),
  ])
  return {
    context,
    isBlockedOffline: isOffline && !isOfflineWriteAllowed('finance.receipt.cancel'),
  }
}
