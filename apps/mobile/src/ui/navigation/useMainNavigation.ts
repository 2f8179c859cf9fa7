import {
  type ParamListBase,
  type RouteProp,
  useNavigation,
  useRoute,
} from '@react-navigation/native'
import type { NativeStackNavigationProp } from '@react-navigation/native-stack'
import { useMemo } from 'react'
import type { RouteName, RouteParams } from './routes'

/** The stack of all screens, for a function that is handed it. */
export type MainNavigation = NativeStackNavigationProp<RouteParams>

/** Who has left a screen that was still saving is elsewhere by now, and `goBack` would close that. */
export function useMainNavigation(): MainNavigation {
  const navigation = useNavigation<MainNavigation>()
  return useMemo(
    () => ({ ...navigation, goBack: () => navigation.isFocused() && navigation.goBack() }),
    [navigation],
  )
}

type OpenedWith<Params> = RouteProp<ParamListBase> & { readonly params: Params }

/** What the screen was opened with. */
export function useRouteParams<Name extends RouteName>(name: Name): RouteParams[Name] {
  const route = useRoute<OpenedWith<RouteParams[Name]>>()
  if (route.name !== name) throw new Error(`${route.name} is not opened like ${name}`)
  return route.params
}
