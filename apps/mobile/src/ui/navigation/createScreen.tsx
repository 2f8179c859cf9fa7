import type { ParamListBase, RouteProp } from '@react-navigation/native'
import type { NativeStackNavigationOptions } from '@react-navigation/native-stack'
import type { ComponentType } from 'react'

interface DrawnRoute {
  readonly route: RouteProp<ParamListBase>
}

/** A function where the title depends on what the screen was opened with. */
export type ScreenOptions =
  NativeStackNavigationOptions | ((drawn: DrawnRoute) => NativeStackNavigationOptions)

export interface MainScreen {
  readonly name: string
  /** Reads what it was opened with by `useRoute`. A `lazyScreen`, unless the start may show it. */
  readonly component: ComponentType
  readonly options: ScreenOptions
}

export function createScreen(
  name: string,
  component: ComponentType,
  options: ScreenOptions,
): MainScreen {
  return { name, component, options }
}
