/** For browser tests: a device of its own at the counter. */

import type { Page } from '@playwright/test'
import { type BrowserProfile, openBrowserProfile } from '../../../../../tools/browserProfile'
import { type Account, enterShop } from './signInSteps'

interface Till {
  readonly profile: BrowserProfile
  readonly page: Page
}

/** It goes on without a network: all code is on the device. */
export async function openTill(url: string, clerk: Account): Promise<Till> {
  const profile = await openBrowserProfile(url, { serviceWorkers: 'allow' })
  const page = await profile.openPage()
  await enterShop(page, clerk)
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null)
  return { profile, page }
}
