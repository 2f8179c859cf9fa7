import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test as base, expect } from '@playwright/test'
import { type RunningServer, startServer } from '../apps/server/src/server'

export { expect }

/** The widths that every page must work at: the phone at the counter and a computer. */
export const PHONE = { width: 360, height: 740 }
export const COMPUTER = { width: 1280, height: 800 }

interface TestFixtures {
  /** Errors that the pages reported fail the test, unless it expects them and splices them out. */
  readonly pageErrors: string[]
}

interface WorkerFixtures {
  readonly app: RunningServer
}

/** Tests the exported application on the real server; `page` has it open. */
export const test = base.extend<TestFixtures, WorkerFixtures>({
  app: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads from it what the fixture needs
    async ({}, use) => {
      const dataFolder = await mkdtemp(join(tmpdir(), 'corvane-browser-'))
      const app = await startServer({
        host: '127.0.0.1',
        port: 0,
        webRoot: process.env.CORVANE_WEB_ROOT ?? '',
        dataFolder,
      })
      await use(app)
      await app.close()
      await rm(dataFolder, { recursive: true })
    },
    { scope: 'worker' },
  ],
  baseURL: ({ app }, use) => use(app.url),
  viewport: PHONE,
  pageErrors: [
    async ({ context }, use) => {
      const errors: string[] = []
      context.on('console', (message) => {
        if (message.type() === 'error') errors.push(`${message.text()} ${message.location().url}`)
      })
      context.on('weberror', (error) => errors.push(String(error.error())))
      await use(errors)
      expect(errors, 'errors that the page reported').toEqual([])
    },
    { auto: true },
  ],
  page: async ({ page }, use) => {
    await page.goto('/')
    await use(page)
  },
})
