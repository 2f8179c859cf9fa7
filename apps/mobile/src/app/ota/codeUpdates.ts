/** Replaces the application's code without a store, on devices whose host can do it. */

import { createLogger } from '../../log/logger'
import { setDiagnosticsBundleId } from '../../log/sessionDiagnostics'

export interface UpdateClient {
  /** Which code runs now. */
  readonly bundleId: string
  /** What the server has for the installed version; undefined when this code is the newest. */
  readonly checkForUpdate: () => Promise<CodeUpdate | undefined>
}

export type CodeUpdate =
  /** Installed, it runs from the next start. The host refuses what the maker's key hasn't signed. */
  | { readonly id: string; readonly install: () => Promise<unknown> }
  /** It ended before it had drawn anything, and the host went back to the code before. */
  | 'crashed'

const CHECK_INTERVAL = 30 * 60_000

const logger = createLogger('OTA')

/** To be called once the application is drawn. */
export function reportOtaLaunch({ bundleId }: UpdateClient): void {
  setDiagnosticsBundleId(bundleId)
  logger.info('The running code works', { bundleId })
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
export async function installNewerCode({ bundleId, checkForUpdate }: UpdateClient): Promise<void> {
  try {
    const update = await checkForUpdate()
    if (!update) return
    if (update === 'crashed') {
      return logger.error('OTA bundle crashed and was rolled back', { currentBundleId: bundleId })
    }
    logger.info('Update available', { id: update.id })
    await update.install()
    logger.info('Bundle installed', { id: update.id })
  } catch (error) {
    logger.warn('Update failed', error)
  }
}
