import type { ComponentType } from 'react'
import { AppRegistry } from 'react-native'

/** The native host starts the root by its name. */
export function registerRoot(name: string, Root: ComponentType): void {
  AppRegistry.registerComponent(name, () => Root)
}
