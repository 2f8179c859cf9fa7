import {
  type ParamListBase,
  type RouteProp,
  useNavigation,
  useRoute,
} from '@react-navigation/native'
import type { NativeStackNavigationProp } from '@react-navigation/native-stack'
import type { RouteName, RouteParams } from './routes'

/** The stack of all screens, for a function that is handed it. */
export type MainNavigation = NativeStackNavigationProp<RouteParams>

export function useMainNavigation(): MainNavigation {
  return useNavigation<MainNavigation>()
}

type OpenedWith<Params> = RouteProp<ParamListBase> & { readonly params: Params }

/** What the screen was opened with. */
export function useRouteParams<Name extends RouteName>(name: Name): RouteParams[Name] {
  const route = useRoute<OpenedWith<RouteParams[Name]>>()
  if (route.name !== name) throw new Error(`${route.name} is not opened like ${name}`)
  return route.params
}
