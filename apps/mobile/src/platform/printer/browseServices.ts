import Zeroconf from 'react-native-zeroconf'
import type { BrowseServices } from './types'

export const browseServices: BrowseServices = (type, onResolved) => {
  const browser = new Zeroconf()
  browser.on('resolved', onResolved)
  browser.scan(type, 'tcp', 'local.')
  return () => {
    browser.stop()
    browser.removeDeviceListeners()
  }
}
