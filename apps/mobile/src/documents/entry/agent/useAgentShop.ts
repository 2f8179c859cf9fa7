import { useAttributeActions } from '../../../cart/ui/attributes/useAttributeActions'
import { useDatabase } from '../../../database/DatabaseProvider'
import { useSessionShop } from '../../../services/session/useSessionShop'
import type { AgentShop } from './agentShop'

export function useAgentShop(): AgentShop {
  const database = useDatabase()
  const { onCreateAttributes } = useAttributeActions()
  return { ...useSessionShop(), database, onCreateAttributes }
}
