/*
 * Connects the exchange screen to the agent: ListAgentHost hands its screen to `describe`, which
 * adds the customer routes, builds the ports from both and turns them into a snapshot.
 */
import { buildSalesReturnExchangeSnapshot } from '../../../agent/snapshot/salesReturnExchange'
import { ListAgentHost, type ListAgentProps } from '../agent/ListAgentHost'
import { useCustomerRoutes } from '../frame/useCustomerRoutes'
import { createExchangeAgentPorts } from './agentPorts'

/** Fills the return or exchange from a sentence. */
export function SalesReturnExchangeScreenAgentHost(list: ListAgentProps) {
  const routes = useCustomerRoutes('SalesReturnExchange')
  return (
    <ListAgentHost
      {...list}
      screenId="salesReturnExchange"
      describe={(screen) =>
        buildSalesReturnExchangeSnapshot(createExchangeAgentPorts({ ...screen, ...routes }))
      }
    />
  )
}
