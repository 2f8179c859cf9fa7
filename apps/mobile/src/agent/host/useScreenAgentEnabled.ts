import { useIsDeviceOffline } from '../../services/offline/useIsDeviceOffline'
import { usePermission } from '../../services/rights/rights'

/** The agent thinks on the server: without a network there is none. */
export function useScreenAgentEnabled(condition = true): boolean {
  const isAllowed = usePermission('assistant.use')
  const isOffline = useIsDeviceOffline()
  return isAllowed && !isOffline && condition
}
