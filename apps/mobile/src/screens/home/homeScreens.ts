/** The home and what stands beside it. */

import { createScreens } from '../../ui/navigation/screens'
import { HomeScreen } from './HomeScreen'

interface HomeRoutes {
  Home: undefined
  ShopSwitch: undefined
  Profile: undefined
}

/**
 * Merges these routes into the shared `Routes`, so that their names type-check wherever that
 * interface is used. `undefined` marks a route that takes no parameters.
 */
declare module '../../ui/navigation/routes' {
  interface Routes extends HomeRoutes {}
}

export const homeScreens = createScreens<HomeRoutes>({
  Home: { title: '首页', component: HomeScreen },
  ShopSwitch: { title: '切换门店', options: { animation: 'slide_from_right' } },
  Profile: { title: '设置', options: { animation: 'slide_from_right' } },
})
