import NetInfo, { type NetInfoState } from '@react-native-community/netinfo'

/** `null` means undetermined: at the start, and on each new network until the first test has its answer. */
export interface NetworkState {
  readonly isConnected: boolean | null
  readonly isInternetReachable: boolean | null
}

/**
 * Calls the listener soon with the present state and then at every report of the system, which may repeat
 * the last one. The answer ends that.
 */
export function watchNetwork(listener: (state: NetworkState) => void): () => void {
  return NetInfo.addEventListener((state) => listener(toNetworkState(state)))
}

function toNetworkState({ isConnected, isInternetReachable }: NetInfoState): NetworkState {
  // Before its first test the library leaves the reachability undefined, whatever its types say.
  return { isConnected, isInternetReachable: isInternetReachable ?? null }
}
