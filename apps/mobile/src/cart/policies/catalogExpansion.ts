import { shouldBlockOfflineCatalogWrite } from '../../services/offline/offlinePolicy'
import type { CartScene } from '../scenes'

/** Carts of other documents may grow: they are submitted when the network is back. */
export function shouldDisableOfflineCatalogExpansion(
  isDeviceOffline: boolean,
  scene: CartScene,
): boolean {
  return scene === 'sales' && shouldBlockOfflineCatalogWrite(isDeviceOffline)
}
