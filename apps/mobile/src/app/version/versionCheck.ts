import { type AppVersionPolicy, decideAppUpdateVerdict } from '@corvane/shared/records'
import { createLogger } from '../../log/logger'
import { getInstalledAppVersion } from '../../services/config/runtimeConfig'
import {
  applyAppVersionPolicyVerdict,
  getForceUpgradeStatus,
  handleBootstrapPolicyCheckFailure,
  shouldCheckAppVersionPolicy,
} from './upgradeStore'

interface CheckNeeds {
  readonly fetchPolicy: () => Promise<AppVersionPolicy>
  readonly now: () => number
}

const SIX_HOURS = 6 * 60 * 60_000

const logger = createLogger('AppVersionBootstrapCheck')

/**
 * Asks the server whether the installed version may be used: at the first call, and later once in six hours,
 * but every time while an upgrade is forced. Calls during a check are dropped. Never fails.
 */
export function createVersionCheck({ fetchPolicy, now }: CheckNeeds): () => Promise<void> {
  let checkedAt = Number.NEGATIVE_INFINITY
  let isChecking = false

  async function check(): Promise<void> {
    if (!shouldCheckAppVersionPolicy()) return applyAppVersionPolicyVerdict('none', {})
    const startedAt = now()
    const isFresh = startedAt - checkedAt < SIX_HOURS
    if (isFresh && !getForceUpgradeStatus().needsForceUpgrade) return
    const policy = await fetchPolicy()
    checkedAt = startedAt
    const installedVersion = getInstalledAppVersion()
    applyAppVersionPolicyVerdict(decideAppUpdateVerdict({ installedVersion, policy }), policy)
  }

  return async () => {
    if (isChecking) return
    isChecking = true
    try {
      await check()
    } catch (error) {
      logger.warn('App version policy check failed; allowing offline entry', error)
      handleBootstrapPolicyCheckFailure()
    } finally {
      isChecking = false
    }
  }
}
