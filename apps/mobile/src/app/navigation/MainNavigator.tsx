import { createNativeStackNavigator } from '@react-navigation/native-stack'
import { getCurrentShopPermissions } from '../../services/rights/currentShop'
import { useAppSession } from '../../services/session/useAppSession'
import { defaultStackScreenOptions } from '../../ui/header/CustomHeader'
import { resolveEntryRoute } from './entryRoute'
import { allMainScreens } from './registry'
import { returnToOpenScreens } from './returnToOpenScreens'
import { withScreenErrorBoundary } from './withScreenErrorBoundary'

const Stack = createNativeStackNavigator()

/** Wrapped once: a new component at each drawing would open every screen anew. */
const screens = allMainScreens.map(({ name, component, options }) => (
  <Stack.Screen
    key={name}
    name={name}
    component={withScreenErrorBoundary(component, { screenName: name })}
    options={options}
  />
))

/** The signed-in application. It begins at the work of the user's role. */
export function MainNavigator() {
  const { user } = useAppSession()
  const entryRoute = resolveEntryRoute({
    isSuperAdmin: user?.isSuperAdmin,
    permissions: getCurrentShopPermissions(user),
  })
  const isBuilt = allMainScreens.some(({ name }) => name === entryRoute)
  return (
    <Stack.Navigator
      initialRouteName={isBuilt ? entryRoute : 'Home'}
      screenOptions={{ ...defaultStackScreenOptions, freezeOnBlur: true }}
      UNSTABLE_router={returnToOpenScreens}
    >
      {screens}
    </Stack.Navigator>
  )
}
