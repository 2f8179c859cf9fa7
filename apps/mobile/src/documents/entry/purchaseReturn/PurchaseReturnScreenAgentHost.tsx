import { buildPurchaseReturnSnapshot } from '../../../agent/snapshot/purchaseReturn'
import { ListAgentHost, type ListAgentProps } from '../agent/ListAgentHost'
import { createPurchaseReturnAgentPorts } from './agentPorts'

/** Fills the return from a sentence. */
export function PurchaseReturnScreenAgentHost({
  onOpenSupplierPicker,
  ...list
}: ListAgentProps & { readonly onOpenSupplierPicker: () => void }) {
  return (
    <ListAgentHost
      {...list}
      screenId="purchaseReturn"
      describe={(screen) =>
        buildPurchaseReturnSnapshot(
          createPurchaseReturnAgentPorts({ ...screen, onOpenSupplierPicker }),
        )
      }
    />
  )
}
