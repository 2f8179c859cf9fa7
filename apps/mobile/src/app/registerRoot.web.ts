import type { ComponentType } from 'react'
import { AppRegistry } from 'react-native'
import { joinSharedCode } from '../platform/sharedCode.web'
import { takeScannedCodes } from './scannerKeys'

/** A page has no native host: it starts the root itself, and sees to it that it can be opened offline. */
export function registerRoot(name: string, Root: ComponentType): void {
  joinSharedCode()
  takeScannedCodes()
  AppRegistry.registerComponent(name, () => Root)
  AppRegistry.runApplication(name, { rootTag: document.getElementById('root') })
  // While developing, a kept page would only be an old one. Browsers offer it to secure pages.
  if (process.env.NODE_ENV === 'production' && 'serviceWorker' in navigator) {
    navigator.serviceWorker
      .register('/offline.js')
      .catch((error) => console.warn('Without a network this page will not open', error))
  }
}
