import { buildInventoryTransferSnapshot } from '../../../agent/snapshot/inventoryTransfer'
import { ListAgentHost, type ListAgentProps } from '../agent/ListAgentHost'
import { createInventoryTransferAgentPorts, type TransferAgentScreen } from './agentPorts'

/** Fills the transfer from a sentence. */
export function InventoryTransferScreenAgentHost({
  source,
  target,
  readShownStock,
  ...list
}: ListAgentProps &
  Pick<TransferAgentScreen, 'source' | 'target'> & {
    readonly readShownStock: () => TransferAgentScreen['shownStock']
  }) {
  return (
    <ListAgentHost
      {...list}
      screenId="inventoryTransfer"
      describe={(screen) =>
        buildInventoryTransferSnapshot(
          createInventoryTransferAgentPorts({
            ...screen,
            source,
            target,
            shownStock: readShownStock(),
          }),
        )
      }
    />
  )
}
