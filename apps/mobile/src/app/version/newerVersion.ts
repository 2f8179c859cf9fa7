import { createLogger } from '../../log/logger'
import { openLink } from '../../platform/openLink'
import { getRuntimeConfig, resolveAppPlatform } from '../../services/config/runtimeConfig'
import { listStoreLinks, MAKER_STORE_SCHEMES } from './storeLinks'

const logger = createLogger('appStoreListing')

export const newerVersionLabel: string =
  resolveAppPlatform() === 'ios' ? '前往 App Store 更新' : '前往应用商店更新'

/** Shows the application in the device's store. Never fails: the user can press again. */
export async function openNewerVersion(): Promise<void> {
  const { applicationId, iosAppStoreId, apiBaseUrl } = getRuntimeConfig()
  const build = { platform: resolveAppPlatform(), applicationId, iosAppStoreId, apiBaseUrl }
  for (const link of listStoreLinks(build)) {
    if (await openLink(link, MAKER_STORE_SCHEMES)) return
  }
  logger.warn('Failed to open app store listing', build)
}
