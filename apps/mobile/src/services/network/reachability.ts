/** Follows whether our server answers, which is what being online means here. */

import { watchNetwork } from '../../platform/network'
import { testReachabilityWith } from '../../platform/reachability'
import { getRuntimeConfig } from '../config/runtimeConfig'
import { readIsOffline, setCachedIsOffline } from '../offline/offlineFlag'

const PROBE_PATIENCE = 1_500

/** Begins once, at the start of the application and before anybody else watches the network. */
export function watchServerReachability(): void {
  const address = healthAddress()
  if (address) testReachabilityWith(address)
  watchNetwork((state) => setCachedIsOffline(readIsOffline(state)))
}

/** Asks the server now, for what can't wait until the next test. */
export async function fetchIsDeviceOffline(): Promise<boolean> {
  const isOffline = !(await isServerAnswering())
  setCachedIsOffline(isOffline)
  return isOffline
}

async function isServerAnswering(): Promise<boolean> {
  const address = healthAddress()
  if (!address) return false
  try {
    const response = await fetch(address, {
      headers: { 'Cache-Control': 'no-cache' },
      signal: AbortSignal.timeout(PROBE_PATIENCE),
    })
    return response.ok
  } catch {
    return false
  }
}

/** Undefined in a build without settings, which has no server to ask. */
function healthAddress(): string | undefined {
  try {
    return `${getRuntimeConfig().apiBaseUrl}/health`
  } catch {
    return undefined
  }
}
