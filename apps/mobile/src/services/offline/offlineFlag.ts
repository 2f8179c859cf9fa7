/** Whether the server can be reached, for code outside screens. A network without internet counts as offline. */

import { createListeners } from '../../platform/listeners'
import type { NetworkState } from '../../platform/network'

let isOffline = false
const listeners = createListeners()

export function getCachedIsDeviceOffline(): boolean {
  return isOffline
}

export function setCachedIsOffline(offline: boolean): void {
  if (offline === isOffline) return
  isOffline = offline
  listeners.tell()
}

export const subscribeOfflineCache = listeners.subscribe

/** What the device can't tell yet counts as offline. */
export function readIsOffline(state: NetworkState): boolean {
  return !(state.isConnected === true && state.isInternetReachable === true)
}
