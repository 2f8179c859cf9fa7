import '../../platform/pinyin/dictionary'
import { createNativeStackNavigator } from '@react-navigation/native-stack'
import { ProductAggregateProvider } from '../../screenData/products/ProductAggregateProvider'
import { getCurrentShopPermissions } from '../../services/rights/currentShop'
import { useAppSession } from '../../services/session/useAppSession'
import { defaultStackScreenOptions } from '../../ui/header/CustomHeader'
import { QuickJumpButton } from '../../ui/header/QuickJumpButton'
import { ReachableRoutesProvider } from '../../ui/navigation/reachableRoutes'
import type { MainScreen } from '../../ui/navigation/screens'
import { resolveEntryRoute } from './entryRoute'
import { guardScreen } from './GuardedScreen'
import { allMainScreens } from './registry'
import { returnToOpenScreens } from './returnToOpenScreens'

const Stack = createNativeStackNavigator()

/** Made once: a new component at each drawing would open every screen anew. */
const screens = allMainScreens.map((screen) => {
  const { name, component } = screen
  if (!component) return null
  return (
    <Stack.Screen
      key={name}
      name={name}
      component={guardScreen(screen, component)}
      options={({ route }) => headerOf(screen, route.params)}
    />
  )
})

/** The signed-in application. It begins at the work of the user's role. */
export function MainNavigator() {
  const { user } = useAppSession()
  const entryRoute = resolveEntryRoute({
    isSuperAdmin: user?.isSuperAdmin,
    permissions: getCurrentShopPermissions(user),
  })
  const isBuilt = allMainScreens.some(({ name, component }) => name === entryRoute && component)
  return (
    <ProductAggregateProvider>
      <ReachableRoutesProvider screens={allMainScreens}>
        <Stack.Navigator
          initialRouteName={isBuilt ? entryRoute : 'Home'}
          screenOptions={{ ...defaultStackScreenOptions, freezeOnBlur: true }}
          UNSTABLE_router={returnToOpenScreens}
        >
          {screens}
        </Stack.Navigator>
      </ReachableRoutesProvider>
    </ProductAggregateProvider>
  )
}

function headerOf({ title, titleFor, pastDocuments, options }: MainScreen, params?: object) {
  const shownTitle = titleFor?.(params) ?? title
  return {
    headerShown: shownTitle !== undefined,
    ...(shownTitle !== undefined && { title: shownTitle }),
    ...(pastDocuments && {
      headerRight: () => (
        <QuickJumpButton targetRoute="DocumentCenter" params={{ initialTab: pastDocuments }} />
      ),
    }),
    ...options,
  }
}
