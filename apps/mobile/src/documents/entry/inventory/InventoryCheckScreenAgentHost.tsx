import { buildInventoryCheckSnapshot } from '../../../agent/snapshot/inventoryCheck'
import { ListAgentHost, type ListAgentProps } from '../agent/ListAgentHost'
import { createInventoryCheckAgentPorts } from './agentPorts'

/** Takes down what was counted from a sentence. */
export function InventoryCheckScreenAgentHost(list: ListAgentProps) {
  return (
    <ListAgentHost
      {...list}
      screenId="inventoryCheck"
      describe={(screen) => buildInventoryCheckSnapshot(createInventoryCheckAgentPorts(screen))}
    />
  )
}
