import { allowedScheme } from './linkRules'
import type { openLink as openLinkOfDevice } from './openLink'

/** A browser doesn't tell whether a program took a link like `tel:`; true then means that it was asked to. */
export const openLink: typeof openLinkOfDevice = async (url, extraSchemes = []) => {
  const scheme = allowedScheme(url, extraSchemes)
  if (scheme === null) return false
  if (scheme === 'http' || scheme === 'https') return openTab(url)
  window.location.assign(url)
  return true
}

function openTab(url: string): boolean {
  try {
    // With "noopener" the answer would always be null, also for a tab that was not blocked.
    const tab = window.open(url, '_blank')
    if (tab !== null) tab.opener = null
    return tab !== null
  } catch {
    return false
  }
}
