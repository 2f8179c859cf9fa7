/** Whether the server can be reached, for code outside screens. A network without internet counts as offline. */

import type { NetworkState } from '../../platform/network'

let isOffline = false
const listeners = new Set<() => void>()

export function getCachedIsDeviceOffline(): boolean {
  return isOffline
}

export function setCachedIsOffline(offline: boolean): void {
  if (offline === isOffline) return
  isOffline = offline
  for (const listener of listeners) listener()
}

export function subscribeOfflineCache(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

/** What the device can't tell yet counts as offline. */
export function readIsOffline(state: NetworkState): boolean {
  return !(state.isConnected === true && state.isInternetReachable === true)
}
