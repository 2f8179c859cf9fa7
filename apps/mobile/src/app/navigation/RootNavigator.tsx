import { createNativeStackNavigator } from '@react-navigation/native-stack'
import { useEffect } from 'react'
import { useAppSession } from '../../services/session/useAppSession'
import { LoadingView } from '../../ui/LoadingView'
import { lazyScreen } from '../../ui/navigation/lazyScreen'
import { AuthScreen } from '../account/AuthScreen'
import { SetInitialPasswordScreen } from '../account/SetInitialPasswordScreen'
import { ForceUpgradeScreen } from '../version/ForceUpgradeScreen'
import { useForceUpgradeStatus } from '../version/upgradeStore'
import type { ActiveStackScreen } from './activeStack'
import { mainStackKey } from './entryRoute'
import { loadMainNavigator } from './mainCode'
import { tellOfNewRights } from './newRights'
import { useActiveStackScreen } from './useActiveStackScreen'

const Stack = createNativeStackNavigator()
const MainNavigator = lazyScreen(loadMainNavigator)

/** Declares only the one screen that is due, so that no other can be reached from it by going back. */
export function RootNavigator() {
  const activeScreen = useActiveStackScreen()
  const { user } = useAppSession()
  const { policy } = useForceUpgradeStatus()
  useEffect(tellOfNewRights, [])
  if (activeScreen === 'BootstrapLoading') {
    return <LoadingView testID="root-auth-bootstrap-loading" />
  }
  if (activeScreen === 'ForceUpgrade') return <ForceUpgradeScreen policy={policy} />
  return (
    <Stack.Navigator
      screenOptions={{
        headerShown: false,
        animation: 'slide_from_right',
        gestureEnabled: true,
        gestureDirection: 'horizontal',
        freezeOnBlur: true,
      }}
    >
      {screenOf(activeScreen, mainStackKey(user))}
    </Stack.Navigator>
  )
}

function screenOf(
  activeScreen: Exclude<ActiveStackScreen, 'BootstrapLoading' | 'ForceUpgrade'>,
  mainKey: string,
) {
  switch (activeScreen) {
    case 'Auth':
      return (
        <Stack.Screen
          name="Auth"
          component={AuthScreen}
          options={{ title: '登录', animationTypeForReplace: 'pop' }}
        />
      )
    case 'SetPassword':
      return (
        <Stack.Screen
          name="SetPassword"
          component={SetInitialPasswordScreen}
          options={{ title: '设置密码' }}
        />
      )
    case 'Main':
      // A key on the navigator itself would hand the old shop's open screens to the new one.
      return <Stack.Screen name="Main" component={MainNavigator} navigationKey={mainKey} />
  }
}
