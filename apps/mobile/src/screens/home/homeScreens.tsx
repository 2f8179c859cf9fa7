/** The home and what stands beside it. */

import { lazyScreen } from '../../ui/navigation/lazyScreen'
import { createScreens } from '../../ui/navigation/screens'
import { HomeHeaderLeft, HomeHeaderRight } from './HomeHeader'
import { HomeScreen } from './HomeScreen'
import { ShopSwitcher } from './ShopSwitcher'
import { ShopSwitchScreen } from './ShopSwitchScreen'

interface HomeRoutes {
  Home: undefined
  ShopSwitch: undefined
  Profile: undefined
}

declare module '../../ui/navigation/routes' {
  interface Routes extends HomeRoutes {}
}

/**
 * Home and the shop list are imported together with this module, whereas the settings stand behind
 * a dynamic import that runs only when `lazyScreen` calls for it.
 */
export const homeScreens = createScreens<HomeRoutes>({
  Home: {
    title: '首页',
    component: HomeScreen,
    options: {
      headerLeft: () => <HomeHeaderLeft />,
      // Takes the place of the title text in the header. For a user with a single shop it draws
      // nothing, so the middle stays empty.
      headerTitle: () => <ShopSwitcher />,
      headerRight: () => <HomeHeaderRight />,
    },
  },
  ShopSwitch: {
    title: '切换门店',
    component: ShopSwitchScreen,
    options: { animation: 'slide_from_right' },
  },
  Profile: {
    title: '设置',
    component: lazyScreen(async () => (await import('../settings/ProfileScreen')).ProfileScreen),
    options: { animation: 'slide_from_right' },
  },
})
