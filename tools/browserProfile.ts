import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import {
  type BrowserContext,
  type BrowserContextOptions,
  chromium,
  type Page,
} from '@playwright/test'
import { browserLaunchOptions } from './findBrowser'
import { keepModulesWithinReach } from './modulesWithinReach'

/** The widths that every page must work at: the phone at the counter and a computer. */
export const PHONE = { width: 360, height: 740 }
export const COMPUTER = { width: 1280, height: 800 }

export interface BrowserProfile {
  readonly context: BrowserContext
  /** With the application in it. */
  readonly openPage: () => Promise<Page>
  /** Leaves the browser as a new user finds it, but for the code that it has read before. */
  readonly forgetUser: () => Promise<void>
  readonly close: () => Promise<void>
}

/**
 * A browser with its files in a folder, as users have it. A private window, which tests get otherwise, asks
 * another process for every page of the database, and reads all code anew: that is three times the work.
 */
export async function launchBrowserProfile(
  folder: string,
  baseURL: string,
  options: BrowserContextOptions = {},
): Promise<BrowserContext> {
  const context = await chromium.launchPersistentContext(folder, {
    ...browserLaunchOptions(),
    baseURL,
    viewport: PHONE,
    locale: 'zh-CN',
    // It reads all code once more, to keep it for the day without a network.
    serviceWorkers: 'block',
    ...options,
  })
  await keepModulesWithinReach(context)
  // Who tests with a finger tests what becomes of a second tap, too.
  if (!options.hasTouch) await context.addInitScript(lookBeforeClicking)
  return context
}

/**
 * Tests click faster than anybody can look, and the application takes a quick second click for one that was meant for
 * what lay there before. Typing tells it that somebody has looked.
 */
function lookBeforeClicking(): void {
  const look = () => window.dispatchEvent(new Event('input'))
  window.addEventListener('pointerdown', look, true)
}

/** A browser that nobody has used, for as long as it is open. */
export async function openBrowserProfile(
  baseURL: string,
  options?: BrowserContextOptions,
): Promise<BrowserProfile> {
  const folder = await mkdtemp(join(tmpdir(), 'corvane-profile-'))
  const context = await launchBrowserProfile(folder, baseURL, options)
  // The browser ends with its last page, so this one stays.
  const [firstPage = await context.newPage()] = context.pages()
  const devTools = await context.newCDPSession(firstPage)
  return {
    context,
    async openPage() {
      const page = await context.newPage()
      await page.goto('/')
      return page
    },
    async forgetUser() {
      await context.setOffline(false)
      await context.unrouteAll()
      for (const page of context.pages()) {
        if (page !== firstPage) await page.close()
      }
      const { origin } = new URL(baseURL)
      await devTools.send('Storage.clearDataForOrigin', { origin, storageTypes: 'all' })
      await context.clearCookies()
    },
    async close() {
      await context.close()
      await rm(folder, { recursive: true, force: true })
    },
  }
}
