import { createLogger } from '../../log/logger'
import { setDiagnosticsBundleId } from '../../log/sessionDiagnostics'
import type { UpdateClient } from './updateClient'

const UPDATES_PATH = '/hot-updater'
const CHECK_INTERVAL = 30 * 60_000

const logger = createLogger('OTA')

/** To be called once the application is drawn. */
export function reportOtaLaunch({ bundleId, notifyAppReady }: UpdateClient): void {
  setDiagnosticsBundleId(bundleId)
  const { status, crashedBundleId = 'unknown' } = notifyAppReady()
  if (status === 'RECOVERED') {
    const message = `OTA bundle crashed and was rolled back: ${crashedBundleId}`
    logger.error(message, { crashedBundleId, currentBundleId: bundleId })
  } else {
    logger.info('The running code works', { bundleId, status })
  }
}

/** Answers for each return to the foreground whether it is time to look for newer code again. */
export function createForegroundThrottle(now: () => number): () => boolean {
  let checkedAt = now()
  return () => {
    if (now() - checkedAt < CHECK_INTERVAL) return false
    checkedAt = now()
    return true
  }
}

/** Never fails: without the newest code the shop works on with what it has. */
export async function installNewerCode(client: UpdateClient, apiBaseUrl: string): Promise<void> {
  try {
    const update = await client.checkForUpdate(apiBaseUrl + UPDATES_PATH)
    if (!update) return
    const { id, status, shouldForceUpdate, signature } = update
    logger.info('Update available', { id, status, shouldForceUpdate })
    // Whoever could answer in the server's place would otherwise run code of their own in every shop.
    if (!signature) throw new Error('The update is not signed')
    await update.updateBundle()
    logger.info('Bundle installed', { id })
  } catch (error) {
    logger.warn('Update failed', error)
  }
}
