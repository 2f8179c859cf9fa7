import { test as base, type ConsoleMessage, expect, type WebError } from '@playwright/test'
import type { RunningServer } from '../apps/server/src/server'
import { type BrowserProfile, COMPUTER, openBrowserProfile, PHONE } from './browserProfile'
import { type OwnServer, withOwnServer } from './ownServer'

export { COMPUTER, expect, PHONE }

interface TestFixtures {
  /** Errors that the pages reported fail the test, unless it expects them and splices them out. */
  readonly pageErrors: string[]
  /** For tests that stop it. It isn't running yet. */
  readonly ownServer: OwnServer
}

interface WorkerFixtures {
  readonly app: RunningServer
  readonly profile: BrowserProfile
}

/**
 * Tests the exported application on the real server; `page` has it open. The tests of a worker share one
 * browser, one after another: who needs another kind of browser opens it with `openBrowserProfile`.
 */
export const test = base.extend<TestFixtures, WorkerFixtures>({
  app: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads from it what the fixture needs
    ({}, use) => withOwnServer(async ({ start }) => use(await start())),
    { scope: 'worker' },
  ],
  profile: [
    async ({ app }, use) => {
      const profile = await openBrowserProfile(app.url)
      await use(profile)
      await profile.close()
    },
    { scope: 'worker' },
  ],
  // biome-ignore lint/correctness/noEmptyPattern: as above
  ownServer: ({}, use) => withOwnServer(use),
  baseURL: ({ app }, use) => use(app.url),
  context: async ({ profile }, use) => {
    await use(profile.context)
    await profile.forgetUser()
  },
  pageErrors: [
    async ({ context }, use) => {
      const errors: string[] = []
      const noteMessage = (message: ConsoleMessage) => {
        if (message.type() === 'error') errors.push(`${message.text()} ${message.location().url}`)
      }
      const noteError = (error: WebError) => errors.push(String(error.error()))
      context.on('console', noteMessage).on('weberror', noteError)
      await use(errors)
      context.off('console', noteMessage).off('weberror', noteError)
      expect(errors, 'errors that the page reported').toEqual([])
    },
    { auto: true },
  ],
  page: async ({ page }, use) => {
    await page.goto('/')
    await use(page)
  },
})
