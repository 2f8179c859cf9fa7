/** Writes and voids what corrects the stock and what carries it to another shop. */

import { useMemo } from 'react'
import type { CancelDocumentInput } from '../../bookkeeping/services/cancelDocument'
import type {
  InventoryCheckInput,
  InventoryTransferInput,
} from '../../bookkeeping/services/inventory'
import { mobileContainer } from '../../services/container'
import { usePermissionCheck } from '../../services/rights/rights'
import { writeReported } from './writeReported'

/**
 * What callers pass: the permissions are left out of the type because the hook adds them.
 */
type Unsigned<Input> = Omit<Input, 'permissions'>

export function useInventoryActions() {
  const { permissions } = usePermissionCheck()
  // The functions stay the same until the permissions change, so they can be listed as
  // dependencies.
  return useMemo(() => {
    // Resolved anew at each call and inside the function given to writeReported, so a failure to
    // resolve happens there too and not while rendering.
    const service = () => mobileContainer.resolve('INVENTORY_SERVICE')
    return {
      // The permissions are spread in last and so win over a field of that name in the input. The
      // other three do the same.
      createInventoryCheck: (input: Unsigned<InventoryCheckInput>) =>
        writeReported('inventory.check.create', 'Create inventory check failed', () =>
          service().createInventoryCheck({ ...input, permissions }),
        ),
      cancelInventoryCheck: (input: Unsigned<CancelDocumentInput>) =>
        writeReported('inventory.check.cancel', 'Cancel inventory check failed', () =>
          service().cancelInventoryCheck({ ...input, permissions }),
        ),
      createInventoryTransfer: (input: Unsigned<InventoryTransferInput>) =>
        writeReported('inventory.transfer.create', 'Create inventory transfer failed', () =>
          service().createInventoryTransfer({ ...input, permissions }),
        ),
      // Takes the same input type as voiding a check, so the compiler won't notice if the two are
      // mixed up.
      cancelInventoryTransfer: (input: Unsigned<CancelDocumentInput>) =>
        writeReported('inventory.transfer.cancel', 'Cancel inventory transfer failed', () =>
          service().cancelInventoryTransfer({ ...input, permissions }),
        ),
    }
  }, [permissions])
}
