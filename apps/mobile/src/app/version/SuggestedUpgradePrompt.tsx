import { useEffect, useRef } from 'react'
import { showAlert } from '../../platform/alert'
import { getInstalledAppVersion } from '../../services/config/runtimeConfig'
import { openNewerVersion } from './newerVersion'
import { getSuggestedUpgradeAlertMessage } from './texts'
import { dismissSuggestedUpgrade, useSuggestedUpgrade } from './upgradeStore'

/** Tells of each newer version once in a run of the application. */
export function SuggestedUpgradePrompt() {
  const policy = useSuggestedUpgrade()
  const shown = useRef<string>(undefined)
  useEffect(() => {
    if (!policy) return
    const message = getSuggestedUpgradeAlertMessage(policy, getInstalledAppVersion())
    const suggestion = `${policy.recommendedVersion} ${message}`
    if (suggestion === shown.current) return
    shown.current = suggestion
    void suggestUpgrade(message)
  }, [policy])
  return null
}

async function suggestUpgrade(message: string): Promise<void> {
  await showAlert({
    title: '发现新版本',
    message,
    buttons: [
      { text: '稍后', style: 'cancel' },
      { text: '去更新', onPress: openNewerVersion },
    ],
  })
  dismissSuggestedUpgrade()
}
