import { createLogger } from '../../log/logger'
import { openLink } from '../../platform/openLink'
import { getRuntimeConfig, resolveAppPlatform } from '../../services/config/runtimeConfig'
import { ANDROID_PACKAGE_PATH, listStoreLinks, MAKER_STORE_SCHEMES } from './storeLinks'

const PATIENCE = 5_000

const logger = createLogger('appStoreListing')

export const newerVersionLabel: string =
  resolveAppPlatform() === 'ios' ? '前往 App Store 更新' : '前往应用商店更新'

/** Shows where the device gets the newer version. Never fails: the user can press again. */
export async function openNewerVersion(): Promise<void> {
  const { applicationId, iosAppStoreId, apiBaseUrl } = getRuntimeConfig()
  const build = { platform: resolveAppPlatform(), applicationId, iosAppStoreId, apiBaseUrl }
  const links = listStoreLinks(build)
  const ownPackage = links.find((link) => link.endsWith(ANDROID_PACKAGE_PATH))
  // Stores also open for an application that they don't have, and its users would get no further.
  const isOwn = ownPackage && (await isServed(ownPackage))
  for (const link of isOwn ? [ownPackage] : links) {
    if (await openLink(link, MAKER_STORE_SCHEMES)) return
  }
  logger.warn('Failed to open app store listing', build)
}

async function isServed(address: string): Promise<boolean> {
  try {
    const signal = AbortSignal.timeout(PATIENCE)
    return (await fetch(address, { method: 'HEAD', signal })).ok
  } catch {
    return false
  }
}
