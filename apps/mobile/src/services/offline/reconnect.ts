import type { NetworkState } from '../../platform/network'
import { readIsOffline } from './offlineFlag'

interface ReconnectNeeds {
  /** A shorter outage has missed nothing worth a call. */
  readonly minOfflineMs: number
  readonly now: () => number
  readonly onReconnect: () => void
}

/** Takes every report of the network, and calls when it is usable again after an outage. */
export function createReconnectDetector(needs: ReconnectNeeds): (state: NetworkState) => void {
  let offlineSince: number | undefined
  return (state) => {
    if (readIsOffline(state)) {
      offlineSince ??= needs.now()
      return
    }
    const wasAway = offlineSince !== undefined && needs.now() - offlineSince >= needs.minOfflineMs
    offlineSince = undefined
    if (wasAway) needs.onReconnect()
  }
}
