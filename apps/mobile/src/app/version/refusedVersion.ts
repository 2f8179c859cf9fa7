import type { AppVersionPolicy } from '@corvane/shared/records'
import { createLogger } from '../../log/logger'
import { fetchAppVersionPolicy } from './fetchPolicy'
import { hasPolicyContent } from './upgradeState'
import { reportForceUpgradeRequired, shouldCheckAppVersionPolicy } from './upgradeStore'

const logger = createLogger('appVersionGateState')

/** The server has refused a request because this version is too old. Never fails: the wall rises in any case. */
export async function handleApiGateForceUpgrade(policy?: AppVersionPolicy): Promise<void> {
  if (!shouldCheckAppVersionPolicy()) return reportForceUpgradeRequired()
  reportForceUpgradeRequired(hasPolicyContent(policy) ? policy : await askForPolicy())
}

async function askForPolicy(): Promise<AppVersionPolicy | undefined> {
  try {
    return await fetchAppVersionPolicy()
  } catch (error) {
    logger.warn('Force upgrade policy fetch failed; keeping wall with existing policy', error)
    return undefined
  }
}
