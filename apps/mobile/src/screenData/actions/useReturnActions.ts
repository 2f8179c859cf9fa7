/** Writes and voids what customers bring back or exchange, and what goes back to suppliers. */

import { useMemo } from 'react'
import type { CancelDocumentInput } from '../../bookkeeping/services/cancelDocument'
import type { PurchaseReturnInput } from '../../bookkeeping/services/purchaseReturn'
import type { SalesExchangeInput } from '../../bookkeeping/services/salesExchange'
import { mobileContainer } from '../../services/container'
import { usePermissionCheck } from '../../services/rights/rights'
import { writeReported } from './writeReported'

/**
 * Only the permissions are filled in here. Whatever else the input asks for, such as the number of
 * the document to cancel, comes from the caller.
 */
type Unsigned<Input> = Omit<Input, 'permissions'>

/**
 * Both actions are renewed together when permissions changes, and otherwise keep their identity
 * between renders.
 */
export function useSalesExchangeActions() {
  const { permissions } = usePermissionCheck()
  return useMemo(() => {
    // A function, so the service is looked up when an action runs and not while the screen
    // renders.
    const service = () => mobileContainer.resolve('SALES_EXCHANGE_SERVICE')
    return {
      createSalesExchange: (input: Unsigned<SalesExchangeInput>) =>
        writeReported('sales.exchange.create', 'Create sales exchange failed', () =>
          service().create({ ...input, permissions }),
        ),
      cancelSalesExchange: (input: Unsigned<CancelDocumentInput>) =>
        writeReported('sales.exchange.cancel', 'Cancel sales exchange failed', () =>
          service().cancel({ ...input, permissions }),
        ),
    }
  }, [permissions])
}

/**
 * Works as the exchange hook does, with its own service and its own operation names for the
 * offline check. The result of the service is passed on, and its error is thrown again after
 * logging.
 */
export function usePurchaseReturnActions() {
  const { permissions } = usePermissionCheck()
  return useMemo(() => {
    const service = () => mobileContainer.resolve('PURCHASE_RETURN_SERVICE')
    return {
      createPurchaseReturn: (input: Unsigned<PurchaseReturnInput>) =>
        writeReported('purchase.return.create', 'Create purchase return failed', () =>
          service().createPurchaseReturn({ ...input, permissions }),
        ),
      cancelPurchaseReturn: (input: Unsigned<CancelDocumentInput>) =>
        writeReported('purchase.return.cancel', 'Cancel purchase return failed', () =>
          service().cancelPurchaseReturn({ ...input, permissions }),
        ),
    }
  }, [permissions])
}
