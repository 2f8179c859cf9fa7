import { useEffect } from 'react'
import { LoadingView } from '../../ui/LoadingView'
import { lazyScreen } from '../../ui/navigation/lazyScreen'
import { AuthScreen } from '../account/AuthScreen'
import { SetInitialPasswordScreen } from '../account/SetInitialPasswordScreen'
import { ForceUpgradeScreen } from '../version/ForceUpgradeScreen'
import { useForceUpgradeStatus } from '../version/upgradeStore'
import { loadMainNavigator } from './mainCode'
import { tellOfNewRights } from './newRights'
import { useActiveStackScreen } from './useActiveStackScreen'

const MainNavigator = lazyScreen(loadMainNavigator)

/** Shows only the one screen that is due, so that no other can be reached from it by going back. */
export function RootNavigator() {
  const activeScreen = useActiveStackScreen()
  const { policy } = useForceUpgradeStatus()
  useEffect(tellOfNewRights, [])
  switch (activeScreen) {
    case 'BootstrapLoading':
      return <LoadingView testID="root-auth-bootstrap-loading" />
    case 'ForceUpgrade':
      return <ForceUpgradeScreen policy={policy} />
    case 'Auth':
      return <AuthScreen />
    case 'SetPassword':
      return <SetInitialPasswordScreen />
    case 'Main':
      return <MainNavigator />
  }
}
