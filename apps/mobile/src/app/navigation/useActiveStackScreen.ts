/*
 * Gathers what the session, the forced upgrade and the version gate say, and leaves the choice of
 * screen to `decideActiveStackScreen`.
 */
import { useAppSession } from '../../services/session/useAppSession'
import { useForceUpgradeStatus, useVersionGateStatus } from '../version/upgradeStore'
import { type ActiveStackScreen, decideActiveStackScreen } from './activeStack'

export function useActiveStackScreen(): ActiveStackScreen {
  const { isAuthenticated, isBootstrapping, needsPasswordSetup } = useAppSession()
  const { needsForceUpgrade } = useForceUpgradeStatus()
  const { isVersionGatePending } = useVersionGateStatus()
  // Startup counts as loading until both the version gate and the session are done.
  return decideActiveStackScreen({
    needsForceUpgrade,
    isStartupLoading: isVersionGatePending || isBootstrapping,
    isAuthenticated,
    needsPasswordSetup,
  })
}
